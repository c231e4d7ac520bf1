/*
 * Declares fetching a picture code and sending an SMS code, and supplies the phone number and code
 * fields that other actions put into their own requests.
 */
import { z } from 'zod'
import { UserServiceUrl } from '@/domain/services'
import { CODE_PURPOSE } from '@/domain/verification'
import { declareActions, reply, type Declared } from '../declare'
import { oneOf, optionalId, requiredText, text } from '../fields'

/**
 * Takes eleven digits of which the first is 1; a leading +86, or a space or dash between digits,
 * makes it fail.
 */
export const mobileNumber = () => requiredText('手机号').refine((phone) => /^1\d{10}$/.test(phone), '手机号不正确')

/** Spread into the request of an action that an SMS code confirms. */
export const codeFields = { verifycode: requiredText('验证码', 10), verifyinstanceid: text('验证码编号', 64) }

export interface PictureCode {
  IsOpenGraphicVerificationCode: 0 | 1
  instance_id: string
  gcode_src: string
}

/**
 * `verifyinstanceid` is required when sending and has the same name and limit of 64 as in
 * `codeFields`, so an id accepted here also fits the action it confirms.
 */
export const verificationActions = declareActions(UserServiceUrl, {
  GetGraphicVerificationCode: { request: z.object({}), reply: reply<{ GraphicVerificationCodeInfo: PictureCode }>() },
  SendSMSVerificationCodeWithGraphic: {
    request: z.object({
      code_type: oneOf(Object.values(CODE_PURPOSE), '验证码类型'),
      mobile: mobileNumber(),
      verifyinstanceid: requiredText('验证码编号', 64),
      graphic_code: text('图形验证码', 10),
      gcode_instanceid: text('图形验证码编号', 64),
      /** The envelope's, for the purposes that only a signed-in user has. */
      userId: optionalId('用户'),
      encryptKey: text('登录凭证'),
    }),
    reply: reply(),
  },
})

declare module '../declare' {
  interface UserService extends Declared<typeof verificationActions> {}
}
