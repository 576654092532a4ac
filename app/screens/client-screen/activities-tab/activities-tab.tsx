import { NoData } from "../../../components/no-data"

export type ActivitiesTabProps = {
  /** The selected client's, empty without one. */
  comment: string
  /** How many reminders about the client are valid now. */
  reminderNumber: number
}

/** The activities are still to come. */
export const ActivitiesTab = (_props: ActivitiesTabProps) => <NoData />
