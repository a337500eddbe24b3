export { showDialog as showOrvikDialog, showSheet as showOrvikModalBottomSheet } from '../toolkit/dialogs.tsx';
