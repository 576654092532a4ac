/*
 * Walks the user through a fixed list of explanation pages, one at a time, with buttons to go back
 * and forward. The page number in `index` picks the entry to draw, and the direction of the last
 * move picks the animation. On the last page the forward button stores the setup through the map
 * store instead. The result goes to the parent through `updateSetupkey`, so this screen never
 * closes itself.
 */
import { Image } from "expo-image"
import { useState } from "react"
import { StyleSheet, View } from "react-native"
import Animated, { FadeIn, SlideInRight } from "react-native-reanimated"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Button } from "../../../components/button"
import { Icon, type IconType } from "../../../components/icon"
import { images } from "../../../components/images"
import { Text } from "../../../components/text"
import type { TxKey } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { showFailure } from "../../../utils"

/**
 * What one page shows, from top to bottom. The texts are translation keys, so they are looked up
 * when the page is drawn. A page without `below` ends with its picture.
 */
type Step = {
  icon: string
  iconType: IconType
  title: TxKey
  above: TxKey
  picture: number
  below?: TxKey
}

/**
 * The order here is the order of the pages, and the last page is found from the length. With three
 * entries, `index` 2 gets the finishing button.
 */
const steps: Step[] = [
  {
    icon: "map-marker-alt",
    iconType: "FontAwesome5",
    title: "setupScreen.stepOneTitle",
    above: "setupScreen.stepOneDescrption",
    picture: images.step1,
    below: "setupScreen.stepOneSecondDescrption",
  },
  {
    icon: "location-arrow",
    iconType: "FontAwesome5",
    title: "setupScreen.stepTwoTitle",
    above: "setupScreen.stepTwoDescrption",
    picture: images.step2,
    below: "setupScreen.stepTwoSecondDescrption",
  },
  {
    icon: "running",
    iconType: "FontAwesome5",
    title: "setupScreen.stepThreeTitle",
    above: "setupScreen.stepThreeDescrption",
    picture: images.step3,
  },
]

/** Explains once, before the system asks for the permission, what the phone's position is used for. */
export const SetupScreen = ({ updateSetupkey }: { updateSetupkey: (isDone: boolean) => void }) => {
  const { mapStore } = useStores()
  const { top, bottom } = useSafeAreaInsets()
  const [index, setIndex] = useState(0)
  // Only the animation depends on this. It tells a return to the first page, which fades in, from
  // the first display of that page, which isn't animated.
  const [isGoingBack, setIsGoingBack] = useState(false)
  const step = steps[index]
  // Does no range check of its own. The buttons keep `index` within the list: the previous button
  // is disabled at 0, and the last page calls `onGettingStartPressed` instead. From page 1,
  // `go(-1)` gives `index` 0 and a fade, while `go(1)` gives 2 and a slide from the right.
  const go = (by: 1 | -1) => {
    setIsGoingBack(by < 0)
    setIndex(index + by)
  }

  const onGettingStartPressed = async () => {
    try {
      // The parent hears of the result only after the store has finished, and gets whatever value
      // the store resolved to.
      updateSetupkey(await mapStore.keepSetup())
    } catch (error) {
      showFailure(error)
      // Storing the setup has failed, so the explanation is shown again at the next start.
      updateSetupkey(true)
    }
  }

  // Must stay below the hooks, because React needs the same hooks to run in each render.
  if (!step) return null
  const isLast = index === steps.length - 1
  return (
    <View style={[styles.screen, { paddingTop: top, paddingBottom: bottom }]}>
      <Animated.View
        key={index}
        entering={
          index === 0 && !isGoingBack ? undefined : (isGoingBack ? FadeIn : SlideInRight).duration(200)
        }
        style={styles.page}
      >
        <View style={styles.above} />
        <Icon name={step.icon} type={step.iconType} size={43} color={color.carrotOrange} />
        <Text role="heading" tx={step.title} style={styles.title} />
        <Text tx={step.above} style={styles.text} />
        <Image source={step.picture} style={styles.picture} contentFit="contain" />
        {step.below && <Text tx={step.below} style={styles.text} />}
      </Animated.View>
      <View style={styles.buttons}>
        <Button
          kind="plain"
          tx="common.previous"
          disabled={index === 0}
          onPress={() => go(-1)}
          style={styles.button}
        />
        <Button
          tx={isLast ? "setupScreen.gettingStart" : "common.next"}
          color={color.carrotOrange}
          onPress={() => (isLast ? onGettingStartPressed() : go(1))}
          style={styles.button}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, overflow: "hidden", backgroundColor: color.background },
  page: { flex: 1, alignItems: "center", gap: 16 },
  above: { height: "15%", marginBottom: -16 },
  title: { fontSize: 22, lineHeight: 32, fontWeight: "bold", textAlign: "center" },
  text: { width: "90%", fontSize: 14, lineHeight: 30, textAlign: "center" },
  // On a small phone, the picture shrinks to leave room for the texts.
  picture: { flexShrink: 1, width: 300, height: 200 },
  buttons: {
    flexDirection: "row",
    justifyContent: "space-between",
    paddingVertical: 12,
    paddingHorizontal: "9%",
  },
  button: { minWidth: 120 },
})
