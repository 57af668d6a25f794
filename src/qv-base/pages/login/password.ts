/** 8 to 20 characters with a digit, an upper-case and a lower-case letter. */
export const isPasswordAllowed = (password: string) =>
  password.length >= 8 && password.length <= 20 && [/\d/, /[A-Z]/, /[a-z]/].every(kind => kind.test(password))

export const passwordRule = '密码长度8-20位，需同时包含数字、大写字母、小写字母'
