type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

let errors = 0;

/** Says at the field what is wrong with it and leads there. The mark goes with the next edit. */
export function markInvalid(field: Field, text?: string) {
  clearInvalid(field);
  field.setAttribute('aria-invalid', 'true');
  if (text) {
    const line = Object.assign(document.createElement('p'), { id: `bvError${++errors}`, className: 'bv-error' });
    line.setAttribute('role', 'alert');
    line.textContent = text;
    // Inside the label the text would become a part of the field's name.
    (field.closest('label') ?? field).after(line);
    field.setAttribute('aria-errormessage', line.id);
  }
  field.addEventListener('input', () => clearInvalid(field), { once: true });
  field.focus({ preventScroll: true });
  field.scrollIntoView({ block: 'center' });
}

export function clearInvalid(field: Field) {
  document.getElementById(field.getAttribute('aria-errormessage') ?? '')?.remove();
  field.removeAttribute('aria-errormessage');
  field.removeAttribute('aria-invalid');
}
