type Part = Record<string, any>

const each = (parts: any, change: (part: Part) => Part) =>
  Array.isArray(parts) ? parts.map(part => (part ? change(part) : part)) : parts && change(parts)

const withoutLinks = ({ link: _, sublink: __, ...title }: Part) => title

/** Breaks as they are written for a page become breaks of a drawn text. */
const drawnText = (text: unknown) => (typeof text === 'string' ? text.replace(/\s*<br\s*\/?>/gi, '\n') : text)

const isZeroPie = ({ type, data }: Part) =>
  type === 'pie' && Array.isArray(data) && !data.some(slice => Number(slice?.value ?? slice))

/**
 * Options come from servers and models too. Everything is drawn: tooltips as rich text, no links that a tap
 * would follow, no tool boxes with fields of their own.
 */
export function harmless({ toolbox: _, ...option }: Part): Part {
  const nested = Object.fromEntries(
    ['baseOption', 'options', 'media']
      .filter(name => option[name])
      .map(name => [
        name,
        each(
          option[name],
          name === 'media' ? media => ({ ...media, option: harmless(media.option ?? {}) }) : harmless,
        ),
      ]),
  )
  return {
    ...option,
    ...nested,
    ...(option.title && { title: each(option.title, withoutLinks) }),
    ...(option.series && {
      series: each(option.series, series => ({
        ...series,
        // Without data an empty ring is drawn, but zeros would become slices of equal size.
        ...(isZeroPie(series) && { data: [] }),
        ...('nodeClick' in series || series.type === 'treemap' ? { nodeClick: false } : {}),
      })),
    }),
    ...(option.tooltip && {
      tooltip: each(option.tooltip, ({ extraCssText: _, className: __, ...tooltip }) => ({
        confine: true,
        ...tooltip,
        formatter: drawnText(tooltip.formatter),
        renderMode: 'richText',
      })),
    }),
    aria: { enabled: true },
  }
}
