import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { ScreenHeader } from "../../../components/screen-header"
import { env } from "../../../env"
import { counted, translate } from "../../../i18n"
import { useStores } from "../../../models"
import { color } from "../../../theme"
import { handleOpenLink } from "../../../utils/links"
import { descriptionRow, originRows, RecordDetails, RecordName, useRecordSheet } from "../record-details"
import { openLocation, useOwnRecord } from "../use-own-record"

/** One location of a client, with its contacts. */
export const ClientLocationDetailsScreen = observer(function ClientLocationDetailsScreen() {
  const { selectedClientLocation: location } = useStores().serviceStore
  useOwnRecord(openLocation)
  const { show, sheet } = useRecordSheet("clientLocation_details")
  const contacts = location.contacts ?? []
  const [longitude, latitude] = location.geoPoint ?? []
  const contactsLabel = translate("locationsTab.contacts")

  const openMap = () => {
    if (latitude == null || longitude == null) return
    return handleOpenLink(`${env.MAP_SEARCH_URL}?q=${latitude},${longitude}`)
  }

  return (
    <View style={styles.screen}>
      <ScreenHeader title="DETAILS" isTitleCentered />
      <RecordName>{location.name}</RecordName>
      <RecordDetails
        media={location.media}
        sections={[
          {
            data: [
              { label: translate("locationsTab.client"), value: location.client?.name },
              {
                label: translate("locationsTab.address"),
                value: location.address,
                onPress: openMap,
                tint: color.azureRadiance,
              },
              {
                label: contactsLabel,
                value: counted(contacts.length, "locationsTab.contacts"),
                onPress: () => show(contactsLabel, contacts),
              },
            ],
          },
          { data: [descriptionRow(location.description)] },
          { data: originRows(location.createdAt, location.creator) },
        ]}
      />
      {sheet}
    </View>
  )
})

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: color.background } })
