/*
 * Sends stored unsent memos when the network returns, the app is shown or the feature is called,
 * loading the memo code only if a signed-in user has some waiting.
 */
import { unsentMemosKey } from '@/constants/storage'
import { onAppShow } from '@/platform/app'
import { events } from '@/platform/events'
import { storage } from '@/platform/storage'
import { provideFeature } from '@/qv-base/features'
import { isUserLoginAndEstateReady } from '@/qv-base/utils/store'

const sendUnsent = () =>
  isUserLoginAndEstateReady() && Object.keys(storage.get<object>(unsentMemosKey) ?? {}).length
    ? import('./useCustomerMemo').then(({ sendUnsentMemos }) => sendUnsentMemos())
    : undefined

provideFeature('memos', { sendUnsent })
events.on('networkBack', sendUnsent)
onAppShow(sendUnsent)
