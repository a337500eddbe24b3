import { DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { Button } from '../toolkit/button.tsx';
import type { StackRoute } from '../toolkit/navigator.tsx';
import styles from './question.module.css';

/** All texts are translated. */
interface QuestionProps {
  /** The dialog. Closes with true if the user confirms. */
  route: StackRoute;
  title: string;
  text: string;
  /** The labels of the buttons. */
  no: string;
  yes: string;
}

/** The content of a dialog that asks the user to confirm something. */
export function Question({ route, title, text, no, yes }: QuestionProps) {
  return (
    <>
      <DialogTitle className={styles.title}>{title}</DialogTitle>
      <DialogContent>
        <DialogContentText>{text}</DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => route.close(false)}>{no}</Button>
        <Button variant="contained" onClick={() => route.close(true)}>
          {yes}
        </Button>
      </DialogActions>
    </>
  );
}
