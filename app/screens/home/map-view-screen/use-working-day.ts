import { useCallback, useEffect, useRef, useState } from "react"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { isDayOver } from "../../../models/map-store/working-day"
import { navigate } from "../../../platform/navigate"
import { msToTime, showAlert, showFailure } from "../../../utils"

type Day = { startTime: number; endTime: number }
/** As the back office answers it when a day begins. */
type StartedDay = Partial<Day> & { plan: object }

export type WorkingDayActions = {
  startWorkingDay: () => Promise<StartedDay>
  endWorkingDay: () => Promise<unknown>
  forcingEndVisit: () => Promise<unknown>
  countOfUnsyncedRequests: number
  setupTodayPlans: (plan: object) => Promise<unknown>
  navigationToMainScreen: () => void
}

const patienceMs = 60_000

const noDay = {
  startTime: 0,
  endTime: 0,
  timeZone: "Asia/Amman",
  startTimes: [],
  endTimes: [],
  open: false,
}

/** The representative's day: started and ended by him, or closed when its time is over. */
export const useWorkingDay = (actions: WorkingDayActions) => {
  const { mapStore, visitStore } = useStores()
  /** Before the phone has looked, nobody is asked to start a day that runs already. */
  const [isKnown, setIsKnown] = useState(false)
  const [day, setDay] = useState<Day>()
  /** The same day stays the same. */
  const showDay = useCallback((next: Day | undefined) => {
    const isSame = (known: Day) => known.startTime === next?.startTime && known.endTime === next.endTime
    setDay((known) => (known && isSame(known) ? known : next))
  }, [])
  const [totalWorkingTime, setTotalWorkingTime] = useState<string>()
  const [isLoading, setIsLoading] = useState(false)
  /** The day couldn't be closed on this phone. It stays as it is until somebody ends it again. */
  const [isError, setIsError] = useState(false)
  const latest = useRef(actions)
  latest.current = actions
  const shownDay = useRef(day)
  shownDay.current = day

  const current = useRef<unknown>(undefined)
  /** Whatever begins or ends the day, one after the other. */
  const working = useCallback(async (work: () => Promise<unknown>, failureMs: number) => {
    if (current.current) return
    const mine = {}
    const free = () => {
      if (current.current !== mine) return
      current.current = undefined
      setIsLoading(false)
    }
    current.current = mine
    setIsLoading(true)
    // A back office that hangs keeps nobody from trying again or signing out. Its late answer still counts.
    const patience = setTimeout(free, patienceMs)
    try {
      await work()
    } catch (error) {
      showFailure(error, failureMs)
    }
    clearTimeout(patience)
    free()
  }, [])

  const _endingTimeWorking = useCallback(
    async (isTimeOver: boolean) => {
      setIsError(false)
      try {
        // Nobody ends his day in a visit: one that runs by now has begun since, and ends as any other.
        if (isTimeOver || !visitStore.currentVisitData.visitId) await latest.current.forcingEndVisit()
        await mapStore.updateStartEndOfDayTimeWroking(noDay)
      } catch (error) {
        setIsError(true)
        throw error
      }
      showDay(undefined)
      latest.current.navigationToMainScreen()
    },
    [mapStore, visitStore, showDay],
  )

  useEffect(
    () =>
      mapStore.followWorkingDay((known) => {
        showDay(known)
        setIsKnown(true)
      }),
    [mapStore, showDay],
  )

  useEffect(() => {
    if (!day) setTotalWorkingTime(undefined)
    if (!day || isError) return
    const _tick = () => {
      if (isDayOver(day)) return void working(() => _endingTimeWorking(true), 2000)
      setTotalWorkingTime(msToTime(Date.now() - day.startTime).replace(/:\d\d$/, ""))
    }
    const timer = setInterval(_tick, 1000)
    return () => clearInterval(timer)
  }, [day, isError, working, _endingTimeWorking])

  const _startTimeWorking = () =>
    working(async () => {
      const { plan, startTime = 0, endTime = 0 } = await latest.current.startWorkingDay()
      if (startTime) showDay({ startTime, endTime })
      await latest.current.setupTodayPlans(plan)
    }, 5000)

  const endDay = () =>
    working(async () => {
      const ending = shownDay.current
      await latest.current.endWorkingDay()
      // The answer can come so late that the next day has begun.
      if (shownDay.current === ending) await _endingTimeWorking(false)
    }, 2000)

  const _optionalEndTimeWorking = () => {
    if (latest.current.countOfUnsyncedRequests === 0) return void endDay()
    return showAlert({
      title: translate("mapViewScreen.youHaveUnsyncedActivities"),
      message: translate("mapViewScreen.endYourDayWithoutSyncing"),
      buttons: [
        { text: translate("common.cancel"), style: "cancel" },
        {
          text: translate("mapViewScreen.gotoUnsyncedActivities"),
          onPress: () => navigate(translate("appDrawer.unsyncedRequests")),
        },
        {
          text: translate("mapViewScreen.endDayAnyway"),
          style: "destructive",
          onPress: () => void endDay(),
        },
      ],
    })
  }

  return { isKnown, isOpen: !!day, totalWorkingTime, isLoading, _startTimeWorking, _optionalEndTimeWorking }
}
