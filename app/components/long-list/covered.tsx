/** On a phone, a list that another screen covers keeps its size by itself. */
export const coverable = {}
