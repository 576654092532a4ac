/*
 * The jobs of the running visit are listed here as cards, one for each category, which open and
 * close on a press. The visit store supplies the categories and the job store refreshes them, once
 * on mounting and again when the user pulls the list down. A press on a job travels up from `Job`
 * through `Category` to `Jobs`, which adds the category and hands both to the job store. Without a
 * visit to the selected client, or without categories, a message takes the place of the list.
 */
import { Image } from "expo-image"
import { observer } from "mobx-react-lite"
import { useEffect, useState } from "react"
import { ScrollView, StyleSheet, View } from "react-native"
import { useSafeAreaInsets } from "react-native-safe-area-context"
import { Icon } from "../../../../components/icon"
import { images } from "../../../../components/images"
import { useNavigation } from "../../../../components/navigating"
import { NoData } from "../../../../components/no-data"
import { Pressable } from "../../../../components/pressable"
import { RefreshControl } from "../../../../components/refresh-control"
import { Text } from "../../../../components/text"
import { translate } from "../../../../i18n"
import { useStores } from "../../../../models"
import { JobTypeMap, type VisitJob, type VisitJobs } from "../../../../models/job-store/job-opening"
import { color, shadows } from "../../../../theme"
import { ROOM_FOR_FOOTER } from "../footer"

/**
 * The position in this array is the `type` of a job, so the order matters: type 0 gets
 * `beforeAfter` and type 4 gets `audit`. A new picture belongs at the index of its type.
 */
const pictures = [images.beforeAfter, images.photo, images.note, images.form, images.audit]

/** The jobs that the company has planned for this visit. */
export const Jobs = observer(function Jobs() {
  const navigation = useNavigation()
  const { bottom } = useSafeAreaInsets()
  const { jobStore, mapStore, visitStore } = useStores()
  const { visitClient, visitJobsCategories = [] } = visitStore.currentVisitData
  // The check for `visitClient` comes first, because without a visit and without a selected client
  // both ids would be undefined and therefore equal.
  const isVisited = !!visitClient && visitClient.id === mapStore.selectedClient?.client_id

  // `void` makes this return undefined, which lets it serve as an effect as well: React would take
  // any other returned value for a cleanup function. A failed refresh is swallowed, and the
  // categories in the store stay what is shown.
  const refresh = () => void jobStore.refreshJobs().catch(() => {})
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the tab first opens
  useEffect(refresh, [])

  const refreshControl = <RefreshControl refreshing={jobStore.refreshingClientJobs} onRefresh={refresh} />
  // No refresh control here, since a refresh can't help until a visit to this client has started.
  if (!isVisited) return <NoData noDataText={translate("clientScreen.startVisitToUseJobs")} />
  // The empty message carries the refresh control, so that jobs planned in the meantime can still
  // be pulled in.
  if (visitJobsCategories.length === 0)
    return <NoData noDataText={translate("clientScreen.noJobs")} refreshControl={refreshControl} />

  // `isFocused` is handed over uncalled, so the store gets the answer of the moment in which it
  // asks, not that of the press.
  const _handleJobPress = (category: VisitJobs, job: VisitJob) =>
    void jobStore.openJob(category, job, navigation.navigate, navigation.isFocused).catch(() => {})

  return (
    <ScrollView
      contentContainerStyle={[styles.list, { paddingBottom: ROOM_FOR_FOOTER + bottom }]}
      refreshControl={refreshControl}
    >
      {visitJobsCategories.map((category) => (
        <Category
          key={category._id}
          category={category}
          onJobPress={(job) => _handleJobPress(category, job)}
        />
      ))}
    </ScrollView>
  )
})

type CategoryProps = { category: VisitJobs; onJobPress: (job: VisitJob) => void }

/**
 * Each card remembers for itself whether it is open, and begins closed. The state hangs on the key
 * `category._id`, so it outlasts a refresh that brings the same category again.
 */
const Category = ({ category: { name, jobs = [] }, onJobPress }: CategoryProps) => {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <View style={styles.card}>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={() => setIsOpen(!isOpen)}
        style={styles.header}
      >
        <Icon name="clipboard-list" type="FontAwesome5" size={20} color={color.orangeColor} />
        <Text style={styles.name}>{name}</Text>
        <Icon name={isOpen ? "chevron-up" : "chevron-down"} size={20} color={color.grey_600} />
      </Pressable>
      {isOpen && jobs.map((job) => <Job key={job._id} job={job} onPress={() => onJobPress(job)} />)}
    </View>
  )
}

const Job = ({ job, onPress }: { job: VisitJob; onPress: () => void }) => {
  const { description, done, is_required, type } = job
  // `??` and not `||`, because 0 is a valid type. A job without a type looks up -1, which the
  // pictures don't have either, so it falls back to `storeCheck`; without a `kind` the title is
  // left out too.
  const kind = JobTypeMap[type ?? -1]
  // Done wins over required: a required job that is done shows the check, and one that is neither
  // has no mark. `as const` keeps the names and labels as literals, which the types of `Icon` and
  // `translate` can check.
  const mark = done
    ? ({ name: "check-circle", color: color.success, label: "common.done" } as const)
    : is_required
      ? ({ name: "alert-circle-outline", color: color.danger, label: "common.required" } as const)
      : undefined
  return (
    <Pressable role="button" aria-disabled={!!done || !kind} onPress={onPress} style={styles.job}>
      <Image source={pictures[type ?? -1] ?? images.storeCheck} style={styles.picture} contentFit="contain" />
      <View style={styles.texts}>
        {kind && <Text tx={kind.title} style={styles.title} />}
        {!!description && <Text style={styles.description}>{description}</Text>}
      </View>
      {mark && (
        <View role="img" aria-label={translate(mark.label)}>
          <Icon name={mark.name} type="MaterialCommunityIcons" size={26} color={mark.color} />
        </View>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  list: { gap: 12, padding: 12 },
  card: {
    borderRadius: 10,
    backgroundColor: color.light,
    boxShadow: shadows.card,
  },
  header: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 56, paddingHorizontal: 16 },
  name: { flex: 1, fontSize: 17, lineHeight: 24, fontWeight: "bold" },
  job: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 60,
    paddingVertical: 8,
    paddingHorizontal: 16,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: color.line,
  },
  picture: { width: 34, height: 34 },
  texts: { flex: 1 },
  title: { fontSize: 16, lineHeight: 23 },
  description: { fontSize: 14, lineHeight: 20, color: color.grey_600 },
})
