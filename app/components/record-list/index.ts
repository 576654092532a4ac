export { NoRecords, named, RecordList, RecordNote, RecordRow, type Search, useSearch } from "./record-list"
