import { useRoute } from "@react-navigation/native"
import { NoticeScreen } from "../../components/notice-screen"
import { Text } from "../../components/text"
import { activities, quickAccess } from "../clients/client-screen/activities-tab/cards"

/** Stands for every screen that is still to come, and names it as the row does that leads there. */
export const PlannedScreen = () => {
  const { name } = useRoute()
  const row = [...activities, ...quickAccess].find(({ routeName }) => routeName === name)
  return (
    <NoticeScreen icon="construct-outline">
      {row && <Text role="heading" preset="header" tx={row.title} />}
      <Text tx="common.soon" />
    </NoticeScreen>
  )
}
