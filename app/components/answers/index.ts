export { AnswerRow, List, Question, shownAnswers, TextOrBoolean } from "./answers"
