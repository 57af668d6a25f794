/**
 * White where it reads well on this ground (4.5:1), else the app's ink, else black. A ground that is no hex colour counts
 * as dark.
 */
export function textOn(ground?: string | null): string {
  const code = /^#([\da-f]{3,8})$/i.exec(ground ?? '')?.[1] ?? '000'
  const digits = code.length < 6 ? 1 : 2
  const [red, green, blue] = [0, 1, 2].map(at => {
    const value = parseInt(code.slice(at * digits, (at + 1) * digits).padStart(2, code[at]), 16) / 255
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
  })
  const luminance = 0.2126 * red + 0.7152 * green + 0.0722 * blue
  if (luminance <= 0.183) return 'var(--on-fill)'
  return luminance < 0.264 ? '#000' : 'var(--ink)'
}
