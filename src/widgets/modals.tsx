/** Pages open dialogs and bottom sheets under these names. */
export { showDialog as showOrvikDialog, showSheet as showOrvikModalBottomSheet } from '../toolkit/dialogs.tsx';
