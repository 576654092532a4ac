import { observer } from "mobx-react-lite"
import {
  type Answers,
  ChoiceRow,
  DateRow,
  type FieldKinds,
  type FieldProps,
  PhotoRow,
  SwitchRow,
  TextRow,
  textOf,
  useAnswer,
  useForm,
} from "../../../components/fields"
import { useNavigation } from "../../../components/navigating"
import { anyNumber } from "../../../components/text"
import { translate } from "../../../i18n"
import { type RootStore, useStores } from "../../../models"
import type { Entry } from "./fields"
import { selectionsOf } from "./selections"

type ClientFieldProps = FieldProps<Entry>

const internetAddresses = ["email", "website"]
const leftToRight = [...internetAddresses, "cellPhone", "phoneNumber", "tax_number", "clientCode"]

const ClientText = ({ field, next }: ClientFieldProps) => (
  <TextRow
    field={field}
    next={next}
    takesLines={"place" in field || field.key === "comment"}
    keyboardType={field.key === "cellPhone" ? "phone-pad" : "default"}
    isLeftToRight={leftToRight.includes(field.key)}
    // Autocorrection would change names.
    autoCorrect={field.key === "comment"}
    {...(internetAddresses.includes(field.key) && { autoCapitalize: "none" })}
  />
)

const Selection = observer(function Selection({ field }: ClientFieldProps) {
  const stores = useStores()
  const { client } = stores.clientStore
  const { pick } = useForm()
  const selection = selectionsOf(stores)[field.key]
  return (
    <ChoiceRow
      field={field}
      text={selection?.textOf(client)}
      mark="chevron-forward"
      // A client that is a chain itself can't belong to another one.
      isOff={field.key === "chain" && client.isChain}
      onPress={() => selection && void pick(field, selection)}
    />
  )
})

const Address = observer(function Address({ field }: ClientFieldProps) {
  const navigation = useNavigation()
  return (
    <ChoiceRow
      field={field}
      text={textOf(useAnswer(field))}
      mark="chevron-forward"
      onPress={() => navigation.navigate("mapViewClientScreen")}
    />
  )
})

const CustomList = observer(function CustomList({ field }: ClientFieldProps) {
  const { answers, pick } = useForm()
  const text = textOf(useAnswer(field))
  const sources = ("sources" in field && field.sources) || []
  return (
    <ChoiceRow
      field={field}
      text={text}
      prompt={translate("clientDetails.select")}
      mark={text ? "pencil" : "chevron-forward"}
      onPress={() =>
        void pick(field, {
          title: field.name,
          getOptions: () =>
            sources.map(({ source_id, source_name }) => ({
              _id: source_id,
              name: `${source_name}`,
              is_selected: `${source_name}` === text,
            })),
          onSubmit: ([source]) => answers.write(field, source?.name ?? null),
        })
      }
    />
  )
})

export const kinds: FieldKinds<Entry> = {
  text: { Widget: ClientText, empty: "" },
  switch: { Widget: SwitchRow, empty: false },
  select: { Widget: Selection, empty: null },
  address: { Widget: Address, empty: "" },
  number: { Widget: (props) => <TextRow {...props} keyboardType={anyNumber} />, empty: "" },
  photo: { Widget: (props) => <PhotoRow {...props} toAnswer={({ uri }) => uri} />, empty: "" },
  media: { Widget: PhotoRow, empty: "" },
  date: { Widget: (props) => <DateRow {...props} minimumDate={new Date()} />, empty: "" },
  custom_list: { Widget: CustomList, empty: null },
}

export const answersOf = ({ clientStore }: RootStore): Answers<Entry> => {
  /** The chain that was removed when the client was marked as a chain. Removing the mark restores it. */
  let formerChain: typeof clientStore.client.chain | undefined
  return {
    valueOf: (field) =>
      "place" in field ? clientStore.client.customFields[field.place]?.value : clientStore.client[field.key],
    write(field, answer) {
      // `answer` has the type that the setter of this field takes: the kind of the field determines both.
      const value = answer as never
      if ("place" in field) return clientStore.updateCustomFields(field.place, value)
      clientStore.updateClientDataByKey(field.key, value)
      if (field.key !== "isChain") return
      const { chain } = clientStore.client
      clientStore.updateClientDataByKey("chain", formerChain)
      formerChain = chain
    },
  }
}
