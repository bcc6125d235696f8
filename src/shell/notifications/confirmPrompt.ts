import { askOwner } from '../../account/askOwner'

/**
 * A yes or no in a system dialog; tapping it away is a no, and so is a question whose time is over at its turn. One that
 * comes by itself can't be tapped away: whoever is writing would do so with the next letter.
 */
export async function confirmPrompt(
  title: string,
  body: string,
  confirmText: string,
  cancelText: string,
  isOpen?: () => boolean,
  isUnasked = false,
): Promise<boolean> {
  const answer = await askOwner(
    title,
    body,
    [
      { id: 'cancel', text: cancelText, style: 'cancel' },
      { id: 'confirm', text: confirmText, style: 'destructive' },
    ],
    !isUnasked,
    isOpen,
  )
  return answer === 'confirm'
}
