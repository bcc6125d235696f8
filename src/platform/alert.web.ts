import type { AlertButton } from './alert'

export async function ask<Id extends string>(
  title: string,
  message: string,
  buttons: AlertButton<Id>[],
  dismissable: boolean,
  mayShow?: () => Promise<boolean>,
): Promise<Id | null> {
  if (mayShow && !(await mayShow())) return null
  return new Promise(resolve => {
    const dialog = document.createElement('dialog')
    const answer = (id: Id | null) => {
      dialog.close() // which gives the focus back, also to who was writing
      dialog.remove()
      resolve(id)
    }
    const add = (parent: HTMLElement, tag: string, text: string, css = '') => {
      const element = parent.appendChild(document.createElement(tag))
      element.textContent = text
      element.style.cssText = css
      return element
    }

    dialog.role = 'alertdialog'
    dialog.ariaLabel = title
    dialog.tabIndex = -1 // a click beside the buttons must not take the focus, and Escape with it, out of here
    dialog.style.cssText =
      'max-width: 320px; padding: 0; border: 0; border-radius: 16px; outline: 0; font: 16px/1.4 sans-serif'
    const content = add(dialog, 'div', '', 'padding: 24px; display: grid; gap: 12px')
    add(content, 'div', title, 'font-weight: 600')
    add(content, 'div', message, 'white-space: pre-line; overflow-wrap: anywhere')
    const row = add(content, 'div', '', 'display: flex; flex-wrap: wrap; gap: 8px; justify-content: end')
    for (const { id, text, style } of buttons) {
      const colour = style === 'destructive' ? 'light-dark(#c5221f, #f87171)' : 'inherit'
      const css = `min-height: 44px; padding: 8px 12px; border: 0; background: none; font: inherit; font-weight: 600`
      add(row, 'button', text, `${css}; color: ${colour}`).onclick = () => answer(id)
    }

    // Escape is Back here, and it belongs to the alert alone: a modal window behind it listens for it as well
    dialog.onkeydown = event => {
      if (event.key === 'Escape') event.preventDefault()
    }
    dialog.onkeyup = event => {
      event.stopPropagation()
      if (event.key === 'Escape' && dismissable) answer(null)
    }
    dialog.onclick = event => {
      if (event.target === dialog && dismissable) answer(null)
    }
    document.body.append(dialog)
    dialog.showModal()
    dialog.focus() // not its first button, which the next key would press
  })
}
