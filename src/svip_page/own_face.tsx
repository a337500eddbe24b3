import { useApi, useSession } from '../scopes.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import styles from './own_face.module.css';

/** The signed-in user's picture or initials. Fills its container. */
export function OwnFace() {
  const api = useApi();
  const user = useSelect(useSession(), (session) => session.user);
  const url = user?.avatarUrl;
  return (
    <Picture
      className={styles.picture}
      src={url && api.mediaUrl(url)}
      placeholder={
        <span className={styles.initials}>
          <span>{user?.initials}</span>
        </span>
      }
    />
  );
}
