/** The address of a picture of the code, sharp at `size` px. */
export async function qrCodePicture(text: string, size = 120): Promise<string> {
  const { toDataURL } = await import('qrcode')
  return toDataURL(text, { width: size * 2, margin: 1, errorCorrectionLevel: 'M' })
}
