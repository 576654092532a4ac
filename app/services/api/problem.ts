import { isItsOwnFault } from "../../platform/own-answer"
import type { HttpResult } from "./transport/http-client"

/** The back office's message about a refused request. With its space, the type can't be taken for "ok". */
type ServerMessage = `${string} ${string}`

export type Problem = {
  kind:
    | "cannot-connect"
    | "timeout"
    | "server"
    | "unauthorized"
    | "forbidden"
    | "not-found"
    | "rejected"
    | "unknown"
    | "bad-data"
    | ServerMessage
  /** Whether the problem may pass by itself, as a lost network does. */
  temporary?: true
}

/** Whether the error of a call means that the back office didn't answer. */
export const isUnanswered = (error: unknown): boolean =>
  error instanceof Error ? isUnanswered(error.cause) : Object(error).temporary === true

/** Whether the error of a call means that the work wasn't done. After a server error, that is unknown. */
export const isRefused = (error: unknown): boolean => {
  if (error instanceof Error) return isRefused(error.cause)
  const { kind = "server", temporary } = Object(error)
  return kind !== "server" && !temporary
}

/** The problem that a call reports for a refused request, or for one without an answer. */
export function getGeneralApiProblem({ problem, status, data }: HttpResult): Problem {
  const passing = isItsOwnFault(status, data) ? {} : { temporary: true as const }
  switch (problem) {
    case "CONNECTION_ERROR":
    case "NETWORK_ERROR":
      return { kind: "cannot-connect", temporary: true }
    case "TIMEOUT_ERROR":
      return { kind: "timeout", temporary: true }
    case "UNKNOWN_ERROR":
      return { kind: "unknown", temporary: true }
    case "SERVER_ERROR":
      return { kind: "server", ...passing }
    case "CLIENT_ERROR":
      return { kind: clientProblem(status, data), ...passing }
    default:
      return { kind: "rejected" }
  }
}

function clientProblem(status: number | undefined, body: unknown): Problem["kind"] {
  if (status === 400) {
    const message = reasonIn(body)
    return message && message !== "ok" ? (message as ServerMessage) : "rejected"
  }
  return status === 401
    ? "unauthorized"
    : status === 403
      ? "forbidden"
      : status === 404
        ? "not-found"
        : "rejected"
}

const firstOf = (body: unknown): unknown => {
  const errors = member(body, "data")
  return Array.isArray(errors) ? errors[0] : undefined
}

/** Why the back office refused a request: the message about the first wrong field, or the general one. */
export const reasonIn = (body: unknown) => messageOf(firstOf(body)) ?? messageOf(body)

/** The `message` of an answer's body. */
export const messageOf = (body: unknown): string | undefined => {
  const message = member(body, "message")
  return typeof message === "string" && message ? message : undefined
}

const member = (body: unknown, name: string): unknown =>
  typeof body === "object" && body !== null ? Reflect.get(body, name) : undefined
