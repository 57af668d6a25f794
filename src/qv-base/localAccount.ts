/** The account to prefill: the one typed since launch, otherwise that of the last login. */
import { getTypedAccount, setLocalAccount } from './utils/globalData'
import { getAccountSync } from './utils/store'
import { formatPhone } from './utils/tools'

export async function getLocalAccount(isFormatted = false): Promise<string> {
  const typed = getTypedAccount()
  if (typed) return typed
  const stored = getAccountSync()
  const account = isFormatted && stored ? formatPhone(stored) : stored
  setLocalAccount(account)
  return account
}
