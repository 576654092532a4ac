import { FormHelper, keepOnlyForms, keepOpenForms, openForms } from "../../helpers/form-helper"
import { ProductHelper } from "../../helpers/product-helper"
import { raiseCounts, SerialActivityHelper } from "../../helpers/serial-activity-helper"
import { UserHelper } from "../../helpers/user-helper"
import { translate } from "../../i18n"
import { reportError } from "../../platform/crash-reporter"
import { Form, FormDetails } from "../../services/api/models/forms"
import { inForm } from "../../services/offline/local-files"
import { pull } from "../../services/pulls/pull"
import { sleep } from "../../utils/device"
import { reporting } from "../../utils/failures"
import type { FormAnswers } from "../../utils/form-answers"
import { latestQuestion } from "../../utils/latest-question"
import { generateActivitySerialNumber } from "../../utils/money"
import { shown } from "../extensions/shown"
import { jobOfAnswers } from "../job-store/by-job"
import type { activityEnvelope } from "../visit-store/activity-envelope"
import { recordActivity } from "../visit-store/record-activity"
import { withAnswers, withOwnPictures } from "./form-rows"
import { answersKey, type FormState } from "./form-state"

type Envelope = Awaited<ReturnType<typeof activityEnvelope>>
export type FormResultBody = Envelope & {
  form_id: string
  results: FormAnswers
  serial_number: { formatted: string; identifier: number; count: number }
  workorder?: string
}

const patienceMs = 5000

/** Lists the forms, fills one, and puts its result into the queue. */
export const filling = (self: FormState) => {
  const stored = new FormHelper()
  const openings = latestQuestion()
  const showForms = shown({
    of: ["Form"],
    find: (text: string) => stored.searchForms(text),
    show: self.updateForms,
  })

  /** The fields of a form from the back office or, if it doesn't answer, those stored on the phone. */
  const askedBy = (formId: string): Promise<FormDetails[]> => {
    const known = async () => (await stored.getFormDetails(formId)).map((field) => FormDetails.from(field))
    const current = self.environment.api
      .getFormDetails(formId)
      .then((answer) => (answer.kind === "ok" ? answer.formDetails : known()))
    // On a weak network, use the stored form after a few seconds.
    const inTime = sleep(patienceMs)
      .then(known)
      .catch(() => current)
    return Promise.race([current, inTime])
  }

  /** Stores the forms that work orders ask for: orders are also done where there is no network. */
  const bringFormsOfOrders = async (haveChanged = false) => {
    for (const { _id, name } of stored.getFormsLackingInOrders(haveChanged)) {
      const answer = await self.environment.api.getFormDetails(_id)
      if (answer.kind !== "ok") continue
      const fields = answer.formDetails.map(({ options, ...field }) => ({
        ...field,
        options: options.map(({ value }) => value),
      }))
      await stored.addFormOfOrders(Form.from({ _id, name, fields }))
    }
  }

  return {
    async getFormsFromRealm() {
      self.updateRefreshing(true)
      try {
        await showForms("")
      } catch (error) {
        reportError("reading the forms", error)
      }
      self.updateRefreshing(false)
    },

    /** Pulls the forms that the representative may fill. Answers whether all came; otherwise the stored ones stay. */
    async refreshForms() {
      let isComplete = false
      self.updateRefreshing(true)
      try {
        isComplete = await pull(self.environment.api, {
          fetch: (api) => api.getForms(),
          store: ({ forms }) => stored.updateForms(forms),
          finish: keepOnlyForms,
        })
        if (isComplete) void reporting("refreshing the forms of work", () => bringFormsOfOrders(true))
      } catch (error) {
        reportError("refreshing the forms", error)
      }
      self.updateRefreshing(false)
      return isComplete
    },

    bringFormsOfOrders,

    /** Shows the forms whose names contain the text; all for an empty one. */
    async searchFroms(text: string) {
      await showForms(text).catch((error) => reportError("searching the forms", error))
    },

    /** Opens a form with the answers that were given so far. */
    async getFormDetails(formId: string) {
      const key = answersKey(formId, self.selectedFormData.order?._id)
      self.setStatus("pending")
      try {
        // After a restart, the answers are only in the records.
        if (!self.formDetails.get(key)?.length) self.setRows(key, openForms()[key] ?? [])
        await openings.ask(askedBy(formId), (fields) => {
          self.setRows(key, withAnswers(fields, self.formDetails.get(key)))
          self.setStatus("done")
        })
      } catch (error) {
        reportError("opening a form", error)
        self.setStatus("error")
      }
    },

    /** Without such a product, its details are empty. */
    async getProductByBarcode(barcode: string) {
      self.updateProductDetails(Object(await new ProductHelper().getProductByBarcode(barcode)))
    },

    /** The request body for the selected form: its answers, and the data that the back office expects with them. */
    async makeResult(
      results: FormAnswers,
      job?: Parameters<typeof activityEnvelope>[1],
    ): Promise<FormResultBody> {
      const { visitStore } = self.rootStore
      const { formId = "", order } = self.selectedFormData
      const { _id: workorder, client } = order ?? {}
      const isElsewhere = client?._id && client._id !== visitStore.currentVisitData.visitClient?.id
      const ownJob = workorder ? job : await jobOfAnswers(job ?? {}, "form_id", formId)
      const envelope = await visitStore.activityEnvelope(ownJob)
      const { identifier } = await new UserHelper().getUser()
      const { frm_count } = await SerialActivityHelper.get()
      return {
        ...envelope,
        // A work order of another client is no part of the visit.
        ...(isElsewhere && { client: client._id, client_name: client.name, tags: [], visit_id: "" }),
        form_id: formId,
        results,
        serial_number: generateActivitySerialNumber(identifier ?? 0, (frm_count ?? 0) + 1, "FRM"),
        ...(workorder && { workorder }),
      }
    },

    /**
     * Completes once the form and its pictures are in the queue. If they can't be stored, it fails and the answers
     * stay. With `isToPrint`, the form is then the selected result.
     */
    async submitNewForm(body: FormResultBody, isToPrint = false) {
      const key = answersKey(body.form_id, body.workorder)
      self.setStatus("pending")
      try {
        // The visit can end by itself at this moment, which deletes the pictures: the form can't be sent without them.
        if (inForm(body).length > 0 && !self.formDetails.get(key)?.length)
          throw new Error(translate("activitiesTab.noVisitFound"))
        // A picture that can't be read is missing only on the printout.
        const shown = isToPrint && (await withOwnPictures(body).catch(() => body))
        await recordActivity(self.rootStore, {
          type: "form",
          path: "activity-form-result",
          body,
          alongside: (db) => {
            raiseCounts(db, "frm_count")
            keepOpenForms(db, { [key]: [] })
          },
        })
        if (shown) self.updateSelectedFormHistory(shown)
      } catch (error) {
        self.setStatus("error")
        self.updateError(error instanceof Error ? error.message : String(error))
        throw error
      }
      self.setRows(key, [])
      self.setStatus("done")
    },
  }
}
