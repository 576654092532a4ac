import { useFocusEffect } from "@react-navigation/native"
import { observer } from "mobx-react-lite"
import { useCallback, useEffect, useState } from "react"
import { StyleSheet, View } from "react-native"
import { useFetching } from "../../../components/loading"
import { useNavigation } from "../../../components/navigating"
import { useScreenClient } from "../../../components/screen-client"
import { type Tab, TabView } from "../../../components/tab-view"
import { Text } from "../../../components/text"
import { translate } from "../../../i18n"
import { useShown, useStores } from "../../../models"
import { links } from "../../../platform/links"
import { color } from "../../../theme"
import { leftToRight, showAlert, showFailure, showToast } from "../../../utils"
import { goToGoogleMaps } from "../../../utils/location"
import { ActivitiesTab } from "./activities-tab"
import { ClientScreenHeader } from "./client-screen-header"
import { Footer } from "./footer"
import { Jobs } from "./jobs-tab"

/** The page of the selected client. */
export const ClientScreen = observer(function ClientScreen() {
  const navigation = useNavigation()
  const { clientStore, jobStore, mapStore, reminderStore, representativeStore, serviceStore, visitStore } =
    useStores()
  useScreenClient(true)
  const { selectedClient } = mapStore
  const { currentVisitData } = visitStore
  const clientId = selectedClient?.client_id
  const isVisitRunning = !!currentVisitData.visitId

  const [tabIndex, setTabIndex] = useState(0)
  const updating = useFetching()
  const viewing = useFetching()
  /** The client whose last visit was requested, once the request has succeeded or failed. */
  const [askedClient, setAskedClient] = useState<string>()

  // The end of a visit unselects the client, so the page closes. While a work order is open above this page,
  // the client is missing only until the work order has selected its own.
  const isOver = !clientId && !serviceStore.selectedWorkOrder._id
  useEffect(() => {
    if (isOver && navigation.canGoBack()) navigation.popToTop()
  }, [isOver, navigation])

  // Jobs are refreshed only if the visit was running before: the start of a visit fetches them.
  const [wasVisitRunning] = useState(isVisitRunning)
  useEffect(() => {
    if (wasVisitRunning) jobStore.refreshJobs().catch(() => {})
  }, [wasVisitRunning, jobStore])

  useFocusEffect(
    useCallback(() => {
      if (!clientId) return
      clientStore
        .getLastVisitDate(clientId)
        .catch(showFailure)
        .finally(() => setAskedClient(clientId))
      visitStore.getVisitFeedbackOptionsFromRealm().catch(showFailure)
      visitStore.getAndSaveCrossProductLines().catch(showFailure)
    }, [clientId, clientStore, visitStore]),
  )
  useShown(reminderStore.getTodayReminderNumber)

  if (!selectedClient) return <View style={styles.screen} />

  const { cell_phone, phone, latitude, longitude } = selectedClient
  const numbers = [cell_phone, phone].flatMap((number) => number || [])
  const isVisited = currentVisitData.visitClient?.id === clientId

  const openForm = () => navigation.push("addClientScreen")
  const _handleViewClient = () => viewing.load(() => clientStore.setupViewMode(), openForm)
  const _handleEditClient = async () => {
    if (representativeStore.repData.permissions.repCanEditClient)
      return updating.load(clientStore.setupUpdateMode, openForm)
    showToast(translate("searchScreen.noEditPermission"), null, 1500, "danger")
  }

  const _handleMapPress = async () => {
    if (!latitude || !longitude) {
      return showToast(translate("common.locationError"), null, 2000, "warning")
    }
    await goToGoogleMaps({ source: mapStore.myLocation }, { destination: { latitude, longitude } })
  }

  const _handelPhonePress = () => {
    if (numbers.length < 2) return void links.dial(numbers[0] ?? "")
    return showAlert({
      title: translate("clientScreen.callingNumber"),
      message: translate("clientScreen.selectCallNumber"),
      buttons: [
        ...numbers.map((number) => ({ text: leftToRight(number), onPress: () => void links.dial(number) })),
        { text: translate("common.cancel"), style: "cancel" },
      ],
      cancelable: true,
    })
  }

  const remindersNumber = reminderStore.selectedReminders.length
  const tabs: Tab[] = [
    {
      key: "activities",
      title: translate("clientScreen.activities"),
      scene: <ActivitiesTab comment={selectedClient.comment ?? ""} reminderNumber={remindersNumber} />,
    },
    { key: "jobs", title: translate("clientScreen.jobs"), scene: <Jobs /> },
  ]

  return (
    <View style={styles.screen}>
      <ClientScreenHeader
        topText={selectedClient.name ?? ""}
        bottomText={selectedClient.lastVisitDate ?? (askedClient === clientId ? "-" : "")}
        verified={selectedClient.location_verified ?? false}
        isWaiting={selectedClient.isWaiting ?? false}
        refusal={selectedClient.refusal}
        phoneNumber={numbers[0] ?? ""}
        updatingClient={updating.isLoading}
        ViewingClient={viewing.isLoading}
        repCanMakeCall={representativeStore.repData.permissions.repCanMakeCall && isVisitRunning}
        remindersNumber={remindersNumber}
        goBack={() => navigation.goBack()}
        onMapPress={() => void _handleMapPress().catch(showFailure)}
        onPhonePress={_handelPhonePress}
        handleEditClientPress={() => void _handleEditClient()}
        handleViewClientPress={() => void _handleViewClient()}
        frequencyReportPress={() => navigation.navigate("frequencyReportScreen")}
        onReminderTextPressed={() => navigation.navigate("reminderScreen")}
      />
      <TabView
        tabs={tabs}
        index={tabIndex}
        onIndexChange={setTabIndex}
        banner={
          isVisited &&
          currentVisitData.is_client_disabled && (
            <View role="alert" style={styles.disabled}>
              <Text tx="searchScreen.thisClientMyDisabled" style={styles.disabledText} />
            </View>
          )
        }
      />
      <View pointerEvents="box-none" style={styles.footer}>
        <Footer />
      </View>
    </View>
  )
})

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: color.background },
  disabled: { padding: 8, backgroundColor: color.danger },
  disabledText: { fontWeight: "bold", color: color.light, textAlign: "center" },
  footer: { position: "absolute", bottom: 0, start: 0, end: 0 },
})
