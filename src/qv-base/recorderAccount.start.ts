/*
 * Gives the recorder the stored user's id, read at each call.
 */
import { recorderAccount } from '@/utils/recorder/account'
import { getLoginInfoSync } from './utils/store'

recorderAccount.id = () => getLoginInfoSync().userinfo?.id ?? ''
