import { definePages, page } from '@/app/core/pages'

export default definePages({
  registerCompany: page(() => import('./RegisterPage.vue')),
  forgetPassword: page(() => import('./ForgottenPasswordPage.vue')),
  changePassword: page(() => import('./ChangePasswordPage.vue')),
  changeBindTel: page(() => import('./ChangePhonePage.vue')),
  cancellationAccount: page(() => import('./CancellationPage.vue')),
})
