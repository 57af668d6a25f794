const kinds: Record<string, string> = {
  '[object Object]': 'object',
  '[object File]': 'file',
  '[object Array]': 'array',
  '[object String]': 'string',
  '[object Number]': 'number',
  '[object Null]': 'null',
  '[object Undefined]': 'undefined',
  '[object Function]': 'function',
  '[object AsyncFunction]': 'function',
  '[object Symbol]': 'symbol',
  '[object Boolean]': 'boolean',
}

/** The built-in kind of a value; "unknown" for dates, patterns and the like. */
export const getDataType = (value: unknown): string =>
  kinds[Object.prototype.toString.call(value)] ?? 'unknown'
