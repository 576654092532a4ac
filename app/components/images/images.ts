/** The application's own pictures. */
export const images = {
  logo: require("../../assets/img/logo.png"),
  audit: require("../../assets/img/audit.png"),
  beforeAfter: require("../../assets/img/bforeAfter.png"),
  form: require("../../assets/img/form.png"),
  photo: require("../../assets/img/photo.png"),
  storeCheck: require("../../assets/img/storeCheck.png"),
  note: require("../../assets/img/note.png"),
  salesOrder: require("../../assets/img/salesOrder.png"),
  addInvoice: require("../../assets/img/addInvoice.png"),
  addReturn: require("../../assets/img/addReturn.png"),
  syncInvoice: require("../../assets/img/syncInvoice.png"),
  barcodeImage: require("../../assets/img/barCodeImage.png"),
  plus: require("../../assets/img/plus.png"),
  step1: require("../../assets/img/step1.png"),
  step2: require("../../assets/img/step2.png"),
  step3: require("../../assets/img/step3.png"),
  marker: require("../../assets/img/marker.png"),
  circle: require("../../assets/img/circle-slice-8.png"),
  illustrationMan: require("../../assets/img/illustration-man.png"),
  /** Stands for a product without a picture. */
  dummy: require("../../assets/img/dummy.png"),
}
