/** The account of account pages: the one typed in this run, else the one of the last login. */
import { clearLocalAccount, getTypedAccount, setLocalAccount } from '../utils/globalData'
import { getAccountSync } from '../utils/store'
import { formatPhone } from '../utils/tools'

export async function getLocalAccount(isFormatted = false): Promise<string> {
  const typed = getTypedAccount()
  if (typed) return typed
  const stored = getAccountSync()
  const account = isFormatted && stored ? formatPhone(stored) : stored
  setLocalAccount(account)
  return account
}

export const useLocalAccount = () => ({ getLocalAccount, setLocalAccount, clearLocalAccount })
