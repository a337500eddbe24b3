import { useApi, useSession } from '../scopes.tsx';
import { useBrokenPicture } from '../toolkit/broken_picture.ts';
import { useSelect } from '../toolkit/use_select.ts';
import styles from './own_face.module.css';

/** The signed-in user's picture or initials. Fills its container. */
export function OwnFace() {
  const api = useApi();
  const user = useSelect(useSession(), (session) => session.user);
  const [broken, setBroken] = useBrokenPicture();
  const url = user?.avatarUrl;
  if (url === undefined || url === broken) {
    return (
      <span className={styles.initials}>
        <span>{user?.initials}</span>
      </span>
    );
  }
  return (
    <img className={styles.picture} src={api.mediaUrl(url)} alt="" draggable={false} onError={() => setBroken(url)} />
  );
}
