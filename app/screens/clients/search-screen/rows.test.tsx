import { fireEvent, render, screen } from "@testing-library/react-native"
import { awayText, distanceText } from "../../../utils"
import { PlansItems, type Trip } from "./plans-items"

test.each([
  [0, "Less than 1 m away"],
  [null, "0 m away"],
  [1000, "1000 m away"],
  [1001, "1.0 km away"],
])("%s metres read %s", (meters, text) => {
  expect(distanceText(meters)).toBe(text)
})

test("a client without a place isn't thousands of kilometres away", () => {
  expect(awayText({ distance: 4_900_000, latitude: 0, longitude: 0 })).toBe("This Client has no location")
})

const trip = (changes: Partial<Trip> = {}): Trip => ({
  _id: "t",
  from: "",
  to: "",
  route: null,
  isCompleted: false,
  client: {
    client_id: "c",
    name: "Al Noor",
    latitude: 0,
    longitude: 0,
    distance: 5,
    location_verified: true,
    formatted_address: "",
    city: "",
    client_code: "",
  },
  ...changes,
})

test.each([
  {
    title: "upcoming",
    trip: trip({ from: "9:05", to: "" }),
    visited: "0",
    shown: ["Upcoming Visit"],
    opens: 1,
  },
  {
    title: "running",
    trip: trip({ from: "14:30", to: "3:45 PM" }),
    visited: "c",
    shown: ["In Progress", "02:30 PM - 03:45 PM"],
    opens: 0,
  },
  {
    title: "completed, although he is visited again",
    trip: trip({ isCompleted: true }),
    visited: "c",
    shown: ["Visit Completed"],
    opens: 0,
  },
])("a trip that is $title", ({ trip, visited, shown, opens }) => {
  const open = jest.fn()
  render(
    <PlansItems
      trip={trip}
      activeTrip={visited}
      showNearByClients={false}
      avatarColor=""
      handlePressClient={open}
    />,
  )
  const texts = ["Upcoming Visit", "In Progress", "Visit Completed", /AM|PM/].flatMap((text) =>
    screen.queryAllByText(text).map(({ props }) => String(props.children).replace(/[\u2066\u2069]/g, "")),
  )
  expect(texts).toEqual(shown)
  fireEvent.press(screen.getByText("Al Noor"))
  expect(open).toHaveBeenCalledTimes(opens)
})
