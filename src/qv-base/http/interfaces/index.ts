import * as login from './login'
import * as saas from './saas'
import * as upload from './upload'

/** The account interfaces in one record. */
export const interfaces = { ...login, ...saas, ...upload }
