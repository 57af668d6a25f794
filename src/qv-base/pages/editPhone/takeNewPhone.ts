import { clearLocalAccount } from '../../utils/globalData'
import { getMoreCountSync, getToken, setAccountSync, setMoreCountSync } from '../../utils/store'

/** The account goes on under its new number; the user signs in with it again. */
export function takeNewPhone(phone: string) {
  const token = getToken()
  const others = getMoreCountSync().filter(account => account.phone !== phone)
  setMoreCountSync(others.map(account => (account.token === token ? { ...account, phone } : account)))
  setAccountSync(phone)
  clearLocalAccount()
}
