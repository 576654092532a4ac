export { AnswerRow, List, Question, TextOrBoolean } from "./answers"
