import { Image } from "expo-image"
import { LinearGradient } from "expo-linear-gradient"
import { observer } from "mobx-react-lite"
import { useRef, useState } from "react"
import {
  KeyboardAvoidingView,
  Platform,
  type TextInput as PlatformTextInput,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { useBackOnline } from "../../../components/back-online"
import { Button } from "../../../components/button"
import { Icon } from "../../../components/icon"
import { images } from "../../../components/images"
import { Motion } from "../../../components/motion"
import { Pressable } from "../../../components/pressable"
import { Text } from "../../../components/text"
import { constants } from "../../../constants"
import { env } from "../../../env"
import { type TxKey, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { device } from "../../../platform/device"
import { color, palette, typography } from "../../../theme"
import { TextInput } from "../text-input"
import { EnvironmentSheet, openEnvironmentSheet } from "./environment-sheet"
import { ProgressDialog } from "./progress-dialog"
import { Tick } from "./tick"
import { useLoginForm } from "./use-login-form"

const shade = ["rgba(46, 16, 64, 0.75)", "rgba(0, 0, 0, 0.55)"] as const
const red = "#c0392b"
/** An e-mail address can be this long. */
const maxLength = 254

export const LoginScreen = observer(function LoginScreen() {
  const { authStore } = useStores()
  const { height } = useWindowDimensions()
  const { bottom } = useSafeAreaInsets()
  const login = useLoginForm()
  const username = useRef<PlatformTextInput>(null)
  const password = useRef<PlatformTextInput>(null)
  const tint = login.isTest ? palette.eminence : palette.shamrock

  return (
    <KeyboardAvoidingView behavior="padding" enabled={Platform.OS === "ios"} style={styles.screen}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[styles.content, { paddingBottom: bottom }]}
      >
        <View style={[styles.head, { height: Math.max(height / 3, 220) }]}>
          <Backdrop />
          <Motion name="bounce" cycleMs={7000}>
            <Image source={images.logo} contentFit="contain" style={styles.logo} />
          </Motion>
          <Text style={styles.claim}>UNLOCK YOUR POTENTIAL</Text>
          <Pressable
            role="button"
            aria-label={translate("appDrawer.settings")}
            onPress={openEnvironmentSheet}
            style={styles.settings}
          >
            <Icon type="Ionicons" name="settings" size={24} color={color.primaryWhite} />
          </Pressable>
        </View>

        <View style={styles.card}>
          <Field
            {...login.field("namespace")}
            tx="loginScreen.namespace"
            iconName="home"
            autoComplete="organization"
            returnKeyType="next"
            onSubmitEditing={() => username.current?.focus()}
          />
          <Field
            {...login.field("username")}
            tx="loginScreen.username"
            iconName="user-alt"
            autoComplete="username"
            reference={username}
            returnKeyType="next"
            onSubmitEditing={() => password.current?.focus()}
          />
          <Field
            {...login.field("password")}
            {...login.passwordField()}
            tx="loginScreen.password"
            iconName="key"
            autoComplete="current-password"
            reference={password}
            secureTextEntry
            loginAsTest={login.isTest}
            returnKeyType="go"
            onSubmitEditing={login.submit}
          />
          <View style={styles.ticks}>
            {!login.isTest && (
              <Tick
                tx="loginScreen.loginAsAdmin"
                isOn={login.isAdmin}
                isLocked={authStore.keptAccount !== undefined}
                tint={tint}
                onPress={login.turnAdminTick}
              />
            )}
            <Tick
              tx="loginScreen.remmberMe"
              isOn={authStore.remmberMe}
              tint={tint}
              onPress={authStore.updateRemmberMe}
            />
          </View>
          <Button
            tx={login.isTest ? "loginScreen.loginWithSandbox" : "loginScreen.login"}
            color={tint}
            isBusy={authStore.isLoading}
            onPress={login.submit}
            style={styles.button}
          />
          {authStore.keptAccount && (
            <Text style={styles.notice}>
              {translate("loginScreen.logoutMessage", { repName: authStore.keptAccount.userName })}
            </Text>
          )}
        </View>

        <View style={styles.foot}>
          <Text style={styles.small}>
            {`${device.readableVersion}.${constants.expoVersion} - ${constants.versionName}`}
          </Text>
          <Text style={styles.small}>{`© ${new Date().getFullYear()} Orvanta`}</Text>
        </View>
      </ScrollView>
      <EnvironmentSheet chosen={login.environment} onChoose={login.chooseEnvironment} tint={tint} />
      <ProgressDialog isVisible={login.isDialogVisible} onDismiss={login.hideDialog} />
    </KeyboardAvoidingView>
  )
})

/** The company's picture. Without one, or without network to load it, only the background colour shows. */
const Backdrop = () => {
  const [address, setAddress] = useState(env.SIGN_IN_IMAGE_URL)
  useBackOnline(() => setAddress(env.SIGN_IN_IMAGE_URL))
  return (
    <>
      {address !== "" && (
        <Image source={address} onError={() => setAddress("")} style={StyleSheet.absoluteFill} />
      )}
      <LinearGradient colors={shade} style={StyleSheet.absoluteFill} />
    </>
  )
}

type FieldProps = Omit<Parameters<typeof TextInput>[0], "label" | "iconType"> & { tx: TxKey; fault?: TxKey }

const Field = ({ tx, fault, ...input }: FieldProps) => (
  <View style={styles.field}>
    <TextInput
      {...input}
      label={translate(tx)}
      iconType="FontAwesome5"
      maxLength={maxLength}
      autoCapitalize="none"
      autoCorrect={false}
      blurOnSubmit={false}
      border={fault && red}
      inputStyle={styles.input}
    />
    {fault && <Text tx={fault} aria-live="polite" style={styles.fault} />}
  </View>
)

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.light },
  content: { flexGrow: 1 },
  head: { alignItems: "center", justifyContent: "center", backgroundColor: palette.eminence },
  logo: { width: 90, height: 90 },
  claim: { marginTop: 12, fontFamily: typography.bold, fontSize: 16, color: color.primaryWhite },
  settings: {
    position: "absolute",
    top: 8,
    end: 8,
    width: 48,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
  },
  card: {
    marginTop: -28,
    marginHorizontal: 12,
    paddingVertical: 20,
    // Not more: the longest label has to fit on a small phone.
    paddingHorizontal: 14,
    borderRadius: 12,
    backgroundColor: color.light,
    boxShadow: "0 2px 12px rgba(0, 0, 0, 0.15)",
  },
  field: { marginBottom: 12 },
  input: { color: color.text },
  fault: { marginTop: 4, fontSize: 14, color: red },
  ticks: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: 16 },
  button: { marginTop: 12 },
  notice: { marginTop: 16, fontSize: 14, lineHeight: 22, textAlign: "center", color: palette.blue },
  foot: { flex: 1, alignItems: "center", justifyContent: "flex-end", gap: 4, padding: 16 },
  small: { fontSize: 12, color: color.palette.grey_500 },
})
