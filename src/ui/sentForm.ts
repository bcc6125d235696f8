import { createContext, useContext } from 'react'

const Sent = createContext(false)

/** Around what a call has taken along: until it is over nothing in there can be changed, since it would not count. */
export const SentForm = Sent.Provider
export const useIsSent = () => useContext(Sent)
