export { type Answer, AnswerRow, answersOf, List, Question, TextOrBoolean } from "./answers"
