import { vrzEndpoint } from '@/vorenza/qv-base/http/request'
import type { Id } from './records'

export const getShortUrl = vrzEndpoint<{ shortUrl?: string } | null, { url: string }>(
  'POST',
  '/api/v3/short-url',
)

/** `data` is the address of the code's picture. */
export const getBuildingQrcode = vrzEndpoint<string, { shareType: number; cardId?: Id }>(
  'GET',
  '/api/v3/qr/create',
)
