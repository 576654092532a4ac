import { memo, type ReactNode } from "react"
import { StyleSheet, View } from "react-native"
import { color } from "../../theme"
import { answersOf, type FormAnswers, type FormFieldType, type NamedAnswer } from "../../utils/form-answers"
import { signed } from "../../utils/text"
import { Text } from "../text"

const written = ["text", "number", "boolean", "barcode_scan", "list", "multi_select"]
/** The answers that have a row: written ones, and those of the types in `pictures`. */
export const shownAnswers = (results: FormAnswers | null | undefined, pictures: readonly FormFieldType[]) =>
  answersOf(results).filter(({ type }) => [...written, ...pictures].includes(type))

type AnswerRowProps = {
  answer: NamedAnswer
  /** Draws a photo or a signature. */
  picture: (answer: NamedAnswer) => ReactNode
}

/** An answer under its question. */
export const AnswerRow = ({ answer, picture }: AnswerRowProps) => {
  const { name, type, value } = answer
  switch (type) {
    case "text":
    case "number":
    case "boolean": {
      const answer = isWritten(value) ? `${value}` : value ? "YES" : "NO"
      return <TextOrBoolean questions={name} answer={type === "number" ? signed(answer) : answer} />
    }
    case "barcode_scan":
      return <TextOrBoolean questions={name} answer={`${value ?? ""}`} />
    case "list":
    case "multi_select":
      return (
        <List
          title={name}
          values={Array.isArray(value) ? value : isWritten(value) ? `${value}`.split(",") : []}
        />
      )
    case "photo":
    case "signature":
      return picture(answer)
    default:
      return null
  }
}

/** Some back offices send a typed number as a number, not as text. */
const isWritten = (value: unknown) => typeof value === "string" || typeof value === "number"

export const TextOrBoolean = memo(function TextOrBoolean({
  questions,
  answer,
}: {
  questions: string
  answer: string
}) {
  return (
    <Question text={questions}>
      <Text style={styles.answer}>{answer || "-"}</Text>
    </Question>
  )
})

export const List = memo(function List({ title, values }: { title: string; values: readonly string[] }) {
  return (
    <Question text={title}>
      {/* Wrapped, not scrolled, because the answers are also printed. */}
      <View style={styles.values}>
        {values.length === 0 && <Text style={styles.answer}>-</Text>}
        {values.map((value, index) => (
          <Text key={index} style={styles.answer}>{`• ${value}`}</Text>
        ))}
      </View>
    </Question>
  )
})

/** A question over the box with its answer. */
export const Question = ({ text, children }: { text: string; children: ReactNode }) => (
  <View style={styles.question}>
    <Text style={styles.text}>{text}</Text>
    <View style={styles.box}>{children}</View>
  </View>
)

const styles = StyleSheet.create({
  question: { alignItems: "center", gap: 6 },
  text: { paddingHorizontal: 8, fontSize: 16, fontWeight: "bold", color: color.dark, textAlign: "center" },
  box: {
    width: "95%",
    alignItems: "center",
    padding: 8,
    borderWidth: 2,
    borderColor: "#999999",
    borderRadius: 8,
    backgroundColor: color.light,
  },
  answer: { fontSize: 14, color: color.dark, textAlign: "center" },
  values: { flexDirection: "row", flexWrap: "wrap", justifyContent: "center", columnGap: 16 },
})
