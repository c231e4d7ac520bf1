export { scanLogin } from './scan-login'
