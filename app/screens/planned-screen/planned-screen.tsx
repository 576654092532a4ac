import { useRoute } from "@react-navigation/native"
import { NoticeScreen } from "../../components/notice-screen"
import { Text } from "../../components/text"

/** Stands for every screen that is still to come, and names it. */
export const PlannedScreen = () => {
  const { name } = useRoute()
  return (
    <NoticeScreen icon="construct-outline">
      <Text role="heading" preset="header" text={name} />
    </NoticeScreen>
  )
}
