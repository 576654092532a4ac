import { useCallback, useEffect, useRef, useState } from "react"
import { translate } from "../../../i18n"
import { useStores } from "../../../models"
import { isDayOver } from "../../../models/map-store/working-day"
import { navigate } from "../../../platform/navigate"
import { msToTime, showAlert, showFailure } from "../../../utils"

type Day = { startTime: number; endTime: number }
/** The back office's answer when a day is started. */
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

/** The representative's working day. It is closed by itself when its time is over. */
export const useWorkingDay = (actions: WorkingDayActions) => {
  const { mapStore, visitStore } = useStores()
  /** False until the phone has read the stored day: before, it can't tell whether a day has to be started. */
  const [isKnown, setIsKnown] = useState(false)
  const [day, setDay] = useState<Day>()
  /** Keeps the same object for the same day. */
  const showDay = useCallback((next: Day | undefined) => {
    const isSame = (known: Day) => known.startTime === next?.startTime && known.endTime === next.endTime
    setDay((known) => (known && isSame(known) ? known : next))
  }, [])
  const [totalWorkingTime, setTotalWorkingTime] = useState<string>()
  const [isLoading, setIsLoading] = useState(false)
  /** The phone failed to close the day. The timer doesn't try again, only the representative can. */
  const [isError, setIsError] = useState(false)
  const latest = useRef(actions)
  latest.current = actions
  const shownDay = useRef(day)
  shownDay.current = day

  const current = useRef<unknown>(undefined)
  /** Starts or ends the day. Only one of these runs at a time. */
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
    // If the back office doesn't answer, the buttons are released for another attempt or a sign-out. A late
    // answer still counts.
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
        // The day can't be ended during a visit. One that runs now was started since, and continues.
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
      // The answer can be so late that the next day has begun.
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
