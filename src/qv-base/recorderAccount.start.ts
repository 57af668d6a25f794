import { recorderAccount } from '@/utils/recorder/takes'
import { getLoginInfoSync } from './utils/store'

recorderAccount.id = () => getLoginInfoSync().userinfo?.id ?? ''
