import { Image } from "expo-image"
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { ScrollView, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Icon } from "../../../components/icon"
import { ImageViewer } from "../../../components/image-viewer"
import { images } from "../../../components/images"
import { Loading } from "../../../components/loading"
import { Photo } from "../../../components/photo"
import { Pressable } from "../../../components/pressable"
import { ScreenHeader } from "../../../components/screen-header"
import { useSending } from "../../../components/sending"
import { Text } from "../../../components/text"
import { VisionCamera } from "../../../components/vision-camera"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { colorBasedOnAlphabet } from "../../../utils"

export const ProfileScreen = observer(function ProfileScreen() {
  const { authStore, representativeStore } = useStores()
  const { name, username, profile_pic, customFields: values } = representativeStore.repData
  const { customFields } = representativeStore
  const { bottom } = useSafeAreaInsets()
  const [isCameraOpen, setIsCameraOpen] = useState(false)
  const { isSending, send } = useSending()
  const [viewedImage, viewImage] = useState<string>()
  const { color: accent } = colorBasedOnAlphabet(name.charAt(0).toLowerCase())

  useEffect(() => {
    // On a failure, the definitions that are shown already stay.
    representativeStore.getCustomFields("rep").catch(() => {})
  }, [representativeStore])

  const handleCapturePress = (photo: string) => send(() => representativeStore.uploadProfilePicture(photo))

  return (
    <View style={[styles.screen, { backgroundColor: accent }]}>
      <ScreenHeader hasMenu isOverColor />
      <ScrollView contentContainerStyle={[styles.content, { paddingBottom: bottom + 32 }]}>
        <View style={styles.card}>
          <View style={styles.picture}>
            {profile_pic ? (
              <Photo address={profile_pic} style={styles.avatar} />
            ) : (
              <Image source={images.illustrationMan} style={styles.avatar} />
            )}
            <Pressable
              role="button"
              aria-label={translate("photoScreen.takePhoto")}
              hitSlop={8}
              onPress={() => setIsCameraOpen(true)}
              style={styles.camera}
            >
              <Icon name="camera" size={22} color={accent} />
            </Pressable>
          </View>
          <Text role="heading" style={styles.name}>
            {name}
          </Text>
          <Text style={styles.company}>{authStore.realmUser?.namespace}</Text>
          <View style={styles.row}>
            <Icon type="Feather" name="user" color={color.palette.MainGray} />
            <Text style={styles.username}>{username || translate("common.N/A")}</Text>
          </View>
          {customFields.length > 0 && <Text style={styles.subtitle}>Custom Feilds</Text>}
          {customFields.map(({ _id, name, key, type }) => (
            <View key={_id} style={styles.row}>
              <Text style={styles.label}>{name}</Text>
              <FieldValue label={name} value={values[key]} isPhoto={type === "photo"} onView={viewImage} />
            </View>
          ))}
        </View>
      </ScrollView>
      {isCameraOpen && (
        <VisionCamera
          isVisible
          onClose={() => setIsCameraOpen(false)}
          handleCapturePress={(photo) => void handleCapturePress(photo)}
        />
      )}
      <Loading
        modalVisible={isSending}
        translateKey="profile.upadtingPicture"
        iconStyle={{ color: accent }}
      />
      <ImageViewer
        isVisible={viewedImage !== undefined}
        images={viewedImage ? [viewedImage] : []}
        onClose={() => viewImage(undefined)}
      />
    </View>
  )
})

type FieldValueProps = { label: string; value: unknown; isPhoto: boolean; onView: (address: string) => void }

const FieldValue = ({ label, value, isPhoto, onView }: FieldValueProps) => {
  if (value === undefined || value === null || value === "")
    return <Icon type="Feather" name="minus" color={color.palette.MainGray} />
  const text = [value].flat().join(", ")
  if (!isPhoto) return <Text style={styles.value}>{text}</Text>
  return (
    <Pressable role="button" aria-label={label} onPress={() => onView(text)}>
      <Image source={text} style={styles.thumbnail} />
    </Pressable>
  )
}

const avatarSize = 120

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { paddingHorizontal: 16, paddingTop: avatarSize / 2 },
  card: { padding: 20, borderRadius: 16, backgroundColor: color.light },
  picture: { alignSelf: "center", marginTop: -avatarSize / 2 - 20 },
  avatar: {
    width: avatarSize,
    height: avatarSize,
    borderRadius: avatarSize / 2,
    borderWidth: 4,
    borderColor: color.light,
    backgroundColor: color.light,
  },
  camera: {
    position: "absolute",
    bottom: -4,
    end: 0,
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 22,
    borderWidth: 1,
    borderColor: color.line,
    backgroundColor: color.light,
  },
  name: { marginTop: 12, fontSize: 24, fontWeight: "bold", textAlign: "center" },
  company: { marginBottom: 12, fontSize: 15, color: color.palette.MainGray, textAlign: "center" },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 16,
    minHeight: 56,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: color.line,
  },
  // Without `minWidth`, a browser lets a long e-mail address run out of the card.
  username: { flex: 1, minWidth: 0, fontSize: 16 },
  subtitle: {
    marginTop: 16,
    marginBottom: 8,
    fontSize: 13,
    fontWeight: "bold",
    color: color.palette.MainGray,
  },
  label: { flexGrow: 1, flexShrink: 1, fontSize: 15, color: color.palette.MainGray },
  value: { flexShrink: 1, maxWidth: "60%", fontSize: 16 },
  thumbnail: { width: 50, height: 50, borderRadius: 6, backgroundColor: color.greyBackground },
})
