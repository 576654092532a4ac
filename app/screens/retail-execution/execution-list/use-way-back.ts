import { useBackKey, useNavigation } from "../../../components/navigating"

/**
 * Goes back by so many screens, also with the phone's back key: a job may have opened this screen through
 * others, and the way back leads to the job.
 */
export const useWayBack = (screens: number) => {
  const navigation = useNavigation()
  const goBack = () => navigation.pop(screens)
  useBackKey(goBack)
  return goBack
}
