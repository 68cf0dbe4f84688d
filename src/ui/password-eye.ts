const styles = `
.bv-pw-wrap { position: relative; display: block; }
.bv-pw-wrap > input[type='password'], .bv-pw-wrap > input[data-bv-pw] { padding-right: 52px; }
.bv-pw-eye {
  position: absolute; inset: 0 2px 0 auto; width: 46px; padding: 0; border: 0; border-radius: 8px;
  background: none; color: inherit; font-size: 20px; line-height: 1; opacity: 0.65; cursor: pointer;
}
.bv-pw-eye:hover, .bv-pw-eye.shown { opacity: 1; }
`;

/** Gives every password field on the page a button that shows what was typed. */
export function revealPasswords() {
  if (!document.getElementById('bv-password-eye-styles')) {
    const sheet = document.createElement('style');
    sheet.id = 'bv-password-eye-styles';
    sheet.textContent = styles;
    document.head.append(sheet);
  }
  document.querySelectorAll<HTMLInputElement>('input[type="password"]').forEach(wrapInput);
}

function wrapInput(input: HTMLInputElement) {
  if (!input.parentElement || input.closest('.bv-pw-wrap')) return;
  const wrapper = document.createElement('span');
  wrapper.className = 'bv-pw-wrap';
  const eye = document.createElement('button');
  eye.type = 'button';
  eye.className = 'bv-pw-eye';
  eye.textContent = '👁';
  eye.setAttribute('aria-label', 'Show password');
  eye.addEventListener('click', () => {
    const show = input.type === 'password';
    input.type = show ? 'text' : 'password';
    if (show) input.dataset.bvPw = '1';
    else delete input.dataset.bvPw;
    eye.classList.toggle('shown', show);
    eye.setAttribute('aria-label', show ? 'Hide password' : 'Show password');
    input.focus();
  });
  // A field that is moved loses the focus, and somebody may have begun to type before this script arrived.
  const { selectionStart, selectionEnd } = input;
  const hadFocus = document.activeElement === input;
  input.replaceWith(wrapper);
  wrapper.append(input, eye);
  if (!hadFocus) return;
  input.focus({ preventScroll: true });
  input.setSelectionRange(selectionStart, selectionEnd);
}
