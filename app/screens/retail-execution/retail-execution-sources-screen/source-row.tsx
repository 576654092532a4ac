import { memo } from "react"
import { Swiper } from "../../../components/swiper"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import type { RootStore } from "../../../models"
import { tailwindPalette } from "../../../theme"
import { renderName } from "../../../utils"
import { DoneDot, Dot, ExecutionRow } from "../execution-list"
import { answerOf, choices, sideOf } from "../field-sheet"
import { TriStateToggle } from "../tri-state-toggle"

export type Source = RootStore["retailExecutionStore"]["sources"][number]

/** The question that is answered in the list itself, if the template has one. */
export const questionOf = (source?: Source) => {
  const field = source?.values[0]?.fields[0]
  return field?.display_on_home_screen ? field : undefined
}

type SourceRowProps = {
  source: Source
  isWrong: boolean
  open: () => void
  clear: () => void
  answer: (answer: boolean | null) => void
}

const PlainSourceRow = ({ source, isWrong, open, clear, answer }: SourceRowProps) => {
  const { source_name, source_local_name, photo, presets, values } = source
  const shown = {
    name: source_name ?? "",
    localName: source_local_name,
    photo,
    isWrong,
    lines: 3,
  }
  const isDone = values.some(({ done }) => done)
  const question = questionOf(source)
  if (question)
    return (
      <ExecutionRow {...shown}>
        <TriStateToggle
          label={`${renderName(shown.name, source_local_name)}: ${question.name}`}
          choices={choices()}
          // A value proposed by the back office isn't selected before the representative confirms it.
          selected={isDone ? sideOf(question.value) : null}
          onChange={(side) => answer(answerOf(side))}
        />
      </ExecutionRow>
    )

  const mark = () => {
    if (values.some(({ draft }) => draft)) return <Text tx="retailExcution.draft" style={{ fontSize: 13 }} />
    if (isDone) return <DoneDot />
    return (
      presets.length > 0 && (
        <Dot tint={tailwindPalette.yellow[400]} label={translate("retailExcution.TapToEnter")} />
      )
    )
  }
  return (
    <Swiper showMe={isDone} onPress={clear}>
      <ExecutionRow {...shown} onPress={open}>
        {mark()}
      </ExecutionRow>
    </Swiper>
  )
}

/** Memoised, so that an answer in a list of hundreds redraws only its own row. */
export const SourceRow = memo(
  PlainSourceRow,
  (before, now) => before.source === now.source && before.isWrong === now.isWrong,
)
