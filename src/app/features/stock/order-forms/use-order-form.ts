/** An order's form has two ways to save: the plain one, and one that takes the order a step further. */
import { usePage } from '@/app/platform/page'
import { useForm, type FormOptions } from '@/app/ui/form/use-form'
import type { Reply, Success } from '@/protocol/declare'

const LEAVE_MS = 1500

interface OrderFormOptions<Loaded extends Success> extends Pick<FormOptions<Loaded, Success>, 'load' | 'checks'> {
  save(further: boolean): Promise<Reply<{ id: number }>>
  /** Where the further way leads, if not back. */
  goOn?(savedId: number): void
}

export function useOrderForm<Loaded extends Success>({ save, goOn, ...options }: OrderFormOptions<Loaded>) {
  const page = usePage()
  let further = false
  let savedId = 0

  const form = useForm({
    ...options,
    save: () => save(further),
    onSuccess: ({ id }) => (savedId = id),
    mask: '保存中...',
    success: '保存成功',
    failure: '保存失败',
    show: { refusal: 'toast' },
    changes: ['order'],
    leave: { after: LEAVE_MS, to: () => (further && goOn ? goOn(savedId) : page.back()) },
  })

  async function doSave(goesFurther: boolean) {
    if (form.busy.value) return
    further = goesFurther
    await form.submit()
  }

  return { ...form, doSave }
}

export type OrderForm = ReturnType<typeof useOrderForm>
