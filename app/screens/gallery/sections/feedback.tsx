/*
 * Shows what the app uses to tell the user something: toasts, alerts, buttons, loading and
 * blocking overlays, dialogs, empty states and drawings. Demos of passing states set a value and
 * let a timer clear it, so an overlay that covers the screen goes away without a press. Others
 * stay until a callback clears them. Sections without state are written inline in the exported
 * list, and the rest are components above it. Most variants come from mapping over a list of
 * names, which double as keys and often as labels.
 */
import { useState } from "react"
import { ActivityIndicator, Image, View } from "react-native"
import { BlockUiOverlay } from "../../../components/block-ui-overlay"
import { Button } from "../../../components/button"
import { images } from "../../../components/images"
import { Loading } from "../../../components/loading"
import { Motion } from "../../../components/motion"
import { NoData } from "../../../components/no-data"
import { RefreshControl } from "../../../components/refresh-control"
import { RoundButton } from "../../../components/round-button"
import { SplashScreen } from "../../../components/splash-screen"
import { StartFailure } from "../../../components/start-failure"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { color, palette } from "../../../theme"
import { showAlert, showToast, type ToastType } from "../../../utils/toast"
import { ModalAlert } from "../../account/modal-alert"
import {
  EmptyAssetIcon,
  EmptyCommentsIcon,
  EmptyLocationIcon,
  EmptyWorkOrderIcon,
  EmptyWorkRequestIcon,
} from "../../maintenance/empty-states"
import { BlockerUi } from "../../sales/blocker-ui"
import { CreditDisabled } from "../../sales/credit-disabled"
import { both, type Section } from "../section"

/**
 * The `Record` type makes the compiler ask for a text for each toast type, so a new type can't be
 * forgotten here. The warning is repeated four times to show a long message that has to wrap; its
 * trailing space keeps the sentences apart.
 */
const toasts: Record<ToastType, string> = {
  success: both("Invoice saved", "تم حفظ الفاتورة"),
  danger: both("The printer doesn't answer", "الطابعة لا تستجيب"),
  info: both("Three requests are waiting", "ثلاثة طلبات في الانتظار"),
  warning: both("You are 240 m away from the client. ", "أنت على بعد 240 مترًا من العميل. ").repeat(4),
}

/**
 * The buttons share one flag, but only the first two show it: a press on any enabled button makes
 * Save and Cancel busy for two seconds. The disabled one has the same handler, to show that it
 * doesn't run.
 */
const ButtonsDemo = () => {
  const [isBusy, setIsBusy] = useState(false)
  const work = () => {
    setIsBusy(true)
    setTimeout(() => setIsBusy(false), 2000)
  }
  return (
    <>
      <Button tx="common.save" isBusy={isBusy} onPress={work} />
      <Button tx="common.cancel" kind="outlined" isBusy={isBusy} onPress={work} />
      <Button tx="common.delete" color={color.danger} onPress={work} />
      <Button tx="common.submit" disabled onPress={work} />
      <Button tx="common.back" kind="plain" onPress={work} />
      <View style={{ flexDirection: "row", alignItems: "center", gap: 16 }}>
        <RoundButton icon="flash" label="Flash" isOn onPress={work} />
        <RoundButton icon="arrow-back" label="Back" isLight onPress={work} />
      </View>
    </>
  )
}

/**
 * One value says which of the two overlays is visible, so they can't both be up. Each call hides
 * it again after two seconds, as the overlays get no callback to close them.
 */
const LoadingDemo = () => {
  const [shown, setShown] = useState<"order" | "sync">()
  const show = (what: typeof shown) => {
    setShown(what)
    setTimeout(() => setShown(undefined), 2000)
  }
  return (
    <View style={{ height: 500, gap: 12 }}>
      <Button text="Sending an order" onPress={() => show("order")} />
      <Button text="Syncing" onPress={() => show("sync")} />
      <Loading modalVisible={shown === "order"} />
      <Loading
        modalVisible={shown === "sync"}
        translateKey="SalesScreen.salesSync"
        iconType="FontAwesome5"
        iconName="cloudversify"
        animation="pulse"
      />
    </View>
  )
}

/**
 * The keys are button labels and state values at once, and each entry is spread into the component
 * as its props. Adding an entry is enough to get another button.
 */
const credit = {
  "Over the limit": { Connected: true, wasOffline: false },
  "Balance unknown": { Connected: true, wasOffline: true },
  Offline: { Connected: false, wasOffline: false },
}

/**
 * Holds the name of the blocker on show, or undefined for none. The credit blocker is mounted for
 * its three names only, while the promotions blocker stays mounted and is switched by
 * `isPromotion`.
 */
const BlockedDemo = () => {
  const [shown, setShown] = useState<keyof typeof credit | "Promotions">()
  // Serves as close, pay and try again, since the demo has nothing to pay or to retry.
  const hide = () => setShown(undefined)
  return (
    <View style={{ height: 600, gap: 12 }}>
      {(Object.keys(credit) as (keyof typeof credit)[]).map((name) => (
        <Button key={name} text={name} onPress={() => setShown(name)} />
      ))}
      <Button
        text="Promotions offline, for a moment"
        onPress={() => {
          // This blocker gets no callback to hide it, so a timer takes it away after two seconds.
          setShown("Promotions")
          setTimeout(hide, 2000)
        }}
      />
      {shown && shown !== "Promotions" && (
        <CreditDisabled
          {...credit[shown]}
          title={translate("invoiceReturnScreen.invoiceLimit")}
          hideMe={hide}
          goToPay={hide}
          tryAgain={hide}
        />
      )}
      <BlockerUi
        isPromotion={shown === "Promotions"}
        isConnected={false}
        title={translate("promotionScreen.internetError")}
      />
    </View>
  )
}

/**
 * Steps through three states: the button sets "progress", a press on the backdrop turns that into
 * "error", and a second press closes the dialog. No timer is involved, so each state can be looked
 * at for as long as needed.
 */
const ProgressDemo = () => {
  const [shown, setShown] = useState<"progress" | "error">()
  // Picks the message and the dialog's look, and also decides whether the next backdrop press
  // closes the dialog or moves on to the error.
  const isError = shown === "error"
  return (
    <>
      <Button text="Progress, then error" onPress={() => setShown("progress")} />
      <ModalAlert
        isVisible={!!shown}
        backdropOpacity={0.7}
        onBackdropPress={() => setShown(isError ? undefined : "error")}
        showTitle
        title={both("Syncing", "مزامنة")}
        isError={isError}
        message={
          isError ? both("No answer from the server", "لا رد من الخادم") : both("Clients...", "العملاء...")
        }
        messageFontColor={palette.cinnabar}
        progressCount="1200/50000"
        btnTitle={translate("common.close")}
      />
    </>
  )
}

export const feedbackSections: Section[] = [
  { title: "Blocked screens", Demo: BlockedDemo },
  {
    title: "Toasts",
    // `Object.keys` returns plain strings, so the cast brings back the toast types that index the
    // texts.
    Demo: () => (
      <>
        {(Object.keys(toasts) as ToastType[]).map((type) => (
          <Button key={type} text={type} onPress={() => showToast(toasts[type], null, 3000, type)} />
        ))}
      </>
    ),
  },
  {
    title: "Alerts",
    // Cancel has no `onPress`, so only Confirm leads to a toast.
    Demo: () => (
      <Button
        text="Ask"
        onPress={() =>
          showAlert({
            message: both("End the visit?", "إنهاء الزيارة؟"),
            buttons: [
              { text: translate("common.cancel"), style: "cancel" },
              {
                text: translate("common.confirm"),
                onPress: () => showToast("confirmed", null, 1000, "success"),
              },
            ],
            cancelable: true,
          })
        }
      />
    ),
  },
  {
    title: "Buttons",
    Demo: ButtonsDemo,
  },
  { title: "Loading", Demo: LoadingDemo },
  { title: "Progress dialog", Demo: ProgressDemo },
  {
    title: "Empty states",
    // From top to bottom: the plain form with a refresh control, one with an image and its own
    // text, and one with an image but no subtitle. The fixed heights give each its own area, as
    // they are stacked in one page.
    Demo: () => (
      <>
        <View style={{ height: 120 }}>
          <NoData refreshControl={<RefreshControl refreshing={false} />} />
        </View>
        <View style={{ height: 260 }}>
          <NoData withImage noDataText={both("No clients", "لا يوجد عملاء")} />
        </View>
        <View style={{ height: 200 }}>
          <NoData withImage showSubTitle={false} />
        </View>
      </>
    ),
  },
  {
    title: "Motions",
    // The name is both key and animation. All five run on the same cycle of 2000 ms, which makes
    // them easy to compare side by side.
    Demo: () => (
      <View style={{ flexDirection: "row", flexWrap: "wrap", gap: 40, padding: 24 }}>
        {(["rotate", "pulse", "bounce", "bounceIn", "bounceOut"] as const).map((name) => (
          <Motion key={name} name={name} cycleMs={2000}>
            <Image source={images.logo} style={{ width: 60, height: 60 }} />
          </Motion>
        ))}
      </View>
    ),
  },
  { title: "Splash", Demo: SplashScreen },
  {
    title: "No start",
    // The three reasons get the same message, so what differs between the screens comes from the
    // reason. The handlers do nothing: a press here must not restart the app or touch its data.
    Demo: () =>
      (["locked", "newer", "unreadable"] as const).map((reason) => (
        <View key={reason} style={{ height: 420 }}>
          <StartFailure
            reason={reason}
            message="file is not a database"
            onRetry={() => {}}
            onStartAfresh={() => {}}
          />
        </View>
      )),
  },
  {
    title: "Drawings for empty lists",
    // These take no props, so one of each shows all there is to see.
    Demo: () => (
      <View style={{ flexDirection: "row", flexWrap: "wrap", gap: 24 }}>
        <EmptyWorkRequestIcon />
        <EmptyAssetIcon />
        <EmptyLocationIcon />
        <EmptyCommentsIcon />
        <EmptyWorkOrderIcon />
      </View>
    ),
  },
  {
    title: "Pictures",
    // Goes through the whole `images` object, so a picture added there shows up here by itself,
    // under its key. "contain" keeps the proportions within the 100 by 100 box.
    Demo: () => (
      <View style={{ flexDirection: "row", flexWrap: "wrap", gap: 12 }}>
        {Object.entries(images).map(([name, source]) => (
          <View key={name} style={{ alignItems: "center" }}>
            <Image source={source} style={{ width: 100, height: 100 }} resizeMode="contain" />
            <Text preset="secondary">{name}</Text>
          </View>
        ))}
      </View>
    ),
  },
  {
    title: "Blocking overlay",
    // The overlay comes after the button, so it is drawn on top and should take the touches. The
    // toast is the check: if "pressed" appears, a touch got through.
    Demo: () => (
      <>
        {(["default", "dark", "light"] as const).map((preset) => (
          <View key={preset} style={{ height: 100 }}>
            <Button text="Can't be pressed" onPress={() => showToast("pressed", null, 1000, "danger")} />
            <BlockUiOverlay preset={preset}>
              <ActivityIndicator size="large" color={color.primary} />
            </BlockUiOverlay>
          </View>
        ))}
      </>
    ),
  },
]
