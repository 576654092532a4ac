import { observer } from "mobx-react-lite"
import { NoRecords, RecordList, RecordNote, RecordRow, useSearch } from "../../../components/record-list"
import { useShown, useStores } from "../../../models"
import { containing, reporting } from "../../../utils"
import { EmptyLocationIcon } from "../empty-states"
import { useOpening } from "../use-opening"

/** The clients' locations at which assets are maintained. */
export const ClientLocationsScreen = observer(function ClientLocationsScreen() {
  const open = useOpening()
  const { serviceStore } = useStores()

  const { asked, ...search } = useSearch()
  useShown(
    () =>
      reporting("reading client locations", () =>
        serviceStore.getClientLocations("disabled = false", containing(asked, "name")),
      ),
    [asked],
  )

  return (
    <RecordList
      records={serviceStore.clientLocations}
      isLoading={serviceStore.isLoading}
      search={{ ...search, placeholderTx: "locationsTab.locations" }}
      onRefresh={serviceStore.getAndSaveClientLocations}
      empty={<NoRecords Drawing={EmptyLocationIcon} tx="locationsTab.emptyData" />}
      renderRecord={({ _id, name, client, address, cover_photo }) => (
        <RecordRow
          name={name}
          picture={cover_photo}
          onPress={() => open("clientLocationDetailsScreen", () => serviceStore.getClientLocationById(_id))}
        >
          <RecordNote icon="person-outline" text={client.name} />
          {!!address && <RecordNote icon="location-outline" text={address} />}
        </RecordRow>
      )}
    />
  )
})
