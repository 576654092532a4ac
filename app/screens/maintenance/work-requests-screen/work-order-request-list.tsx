/*
 * Lists the work requests that `serviceStore` holds for the open tab, with a row that leads to the
 * details of a request. The parent screen reads the requests into the store and says through
 * `isLoading` when they belong to this tab. Creating is offered either in the empty state or by
 * the floating button, and both lead to the same screen.
 */
import { observer } from "mobx-react-lite"
import { StyleSheet, View } from "react-native"
import { Button } from "../../../components/button"
import { ROOM_FOR_FLOATING_BUTTON } from "../../../components/floating-button"
import { useNavigation } from "../../../components/navigating"
import { NoRecords, RecordList, RecordRow, type Search } from "../../../components/record-list"
import { useStores } from "../../../models"
import { CreateButton } from "../create-button"
import { EmptyWorkRequestIcon } from "../empty-states"
import { useOpening } from "../use-opening"
import { useShownByScroll } from "../use-shown-by-scroll"

type WorkOrderRequestListProps = {
  /** Whether the store still holds the requests of the previous tab. */
  isLoading: boolean
  /**
   * Undefined while the search field is closed; the list then gets no search at all.
   */
  search?: Search
}

/** The requests of one tab. An admin can't create any. */
export const WorkOrderRequestList = observer(function WorkOrderRequestList({
  isLoading,
  search,
}: WorkOrderRequestListProps) {
  const navigation = useNavigation()
  const open = useOpening()
  const { authStore, serviceStore } = useStores()
  // Decides together the floating button, the room kept below the list for it, and the text and
  // button of the empty state.
  const canCreate = !authStore.isLoginAsAdmin
  const create = () => navigation.navigate("createWorkOrderRequestScreen")
  // The store has one list for all tabs, so an empty one stands in until this tab's own requests
  // are read.
  const requests = isLoading ? [] : serviceStore.workRequests
  const { isShown, scroll } = useShownByScroll(requests.length)
  // The floating button needs something in the list, unsent records included: 0 requests and 1
  // unsent record are enough. With neither, the empty state brings its own button.
  return (
    <View style={styles.list}>
      <RecordList
        records={requests}
        question={JSON.stringify(serviceStore.workRequestsFilters)}
        isLoading={isLoading || serviceStore.isLoading}
        search={search && { ...search, placeholderTx: "workRequests.searchWorkRequests" }}
        onRefresh={serviceStore.getAndSaveWorkOrderRequests}
        created={serviceStore.requestsTabIndex === 0 ? "workorder-request" : undefined}
        roomBelow={canCreate ? ROOM_FOR_FLOATING_BUTTON : 0}
        scroll={scroll}
        empty={
          <NoRecords
            Drawing={EmptyWorkRequestIcon}
            tx={canCreate ? "workRequests.createYourFirst" : "workRequests.emptyData"}
          >
            {canCreate && <Button tx="workRequests.createWorkRequest" icon="add" onPress={create} />}
          </NoRecords>
        }
        renderRecord={({ _id, name, cover_photo }) => (
          <RecordRow
            name={name}
            picture={cover_photo}
            onPress={() => open("workRequestDetailsScreen", () => serviceStore.getWorkRequestById(_id))}
          />
        )}
      />
      {canCreate && isShown && requests.length + serviceStore.unsentRecords.length > 0 && (
        <CreateButton onPress={create} />
      )}
    </View>
  )
})

const styles = StyleSheet.create({ list: { flex: 1 } })
