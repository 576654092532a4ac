import { flow, toGenerator, types } from "mobx-state-tree"
import { ServiceHelper } from "../../helpers/service-helper"
import { UserHelper } from "../../helpers/user-helper"
import { translate } from "../../i18n"
import { serilaizeRepresentativeData } from "../../services/server-commands/serialisers"
import { showToast } from "../../utils/toast"
import { setters } from "../extensions/setters"
import type { Flow } from "../extensions/with-environment"
import { storeModel } from "../store-model"
import { type RepData, repDataOf } from "./rep-data"

type CustomField = Awaited<ReturnType<ServiceHelper["getCustomFieldsFromRealm"]>>[number]

/** The signed-in representative, with the permissions. */
export const RepresentativeStoreModel = storeModel("RepresentativeStore")
  .props({
    repData: types.frozen<RepData>(repDataOf({})),
    /** The fields that the company has defined for representatives. `repData.customFields` has the values, by `key`. */
    customFields: types.frozen<readonly CustomField[]>([]),
  })
  .actions((self) => ({
    ...setters(self, { updateRepData: "repData", updateCustomFields: "customFields" }),
    updateCapturedImage(picture: string | null) {
      self.repData = { ...self.repData, profile_pic: picture }
    },
  }))
  .actions((self) => ({
    /** Shows the stored representative. */
    getAndUpdateCurrentRepData: flow(function* (): Flow {
      const user = yield* toGenerator(new UserHelper().getUser(true))
      // Between the sign-in and the first pull, the representative's permissions aren't known yet.
      if (!user.user_permissions) return
      const repData = repDataOf(user)
      self.rootStore.settingsStore.updateLocationMonitoringState(repData.location_monitoring)
      self.updateRepData(repData)
    }),
  }))
  .actions((self) => ({
    /** Shows the stored representative at once, then the data from the back office. Answers whether those came. */
    getCurrentData: flow(function* (): Flow<boolean> {
      yield self.getAndUpdateCurrentRepData()
      const stored = new UserHelper()
      const ownWord = stored.rememberTracking()
      const answer = yield* toGenerator(self.environment.api.getCurrentUserData())
      if (answer.kind !== "ok") return false
      yield stored.addOrUpdateUserData({ ...serilaizeRepresentativeData(answer.user), ...ownWord() })
      yield self.getAndUpdateCurrentRepData()
      return true
    }),

    /** Takes a photo as a data URI. Fails when it can't be uploaded. */
    uploadProfilePicture: flow(function* (photo: string) {
      const { api } = self.environment
      const { imgUrl } = yield* toGenerator(api.uploadImage(photo))
      const answer = yield* toGenerator(api.updateprofilePicture(imgUrl))
      if (answer.kind === "ok") {
        self.updateCapturedImage(photo)
        showToast(translate("profile.userPhotoUpdated"), null, 1000, "success")
      } else showToast(translate("profile.userPhotoUpdateError"), null, 1000, "danger")
    }),

    getCustomFields: (module: string) =>
      self.following(async () =>
        self.updateCustomFields(await new ServiceHelper().getCustomFieldsFromRealm(module)),
      ),
  }))
