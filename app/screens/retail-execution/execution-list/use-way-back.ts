import { useBackKey, useNavigation } from "../../../components/navigating"

/**
 * The way out of a screen that a job of the visit may have opened through others: so many screens back, to where the
 * person chose it. The phone's own key leads there, too.
 */
export const useWayBack = (screens: number) => {
  const navigation = useNavigation()
  const goBack = () => navigation.pop(screens)
  useBackKey(goBack)
  return goBack
}
