export { NoteScreen } from "./note-screen"
