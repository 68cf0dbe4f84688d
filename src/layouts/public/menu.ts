/** The navigation of the public pages, folded behind a button on a phone. */
export function wireMenu() {
  const button = document.querySelector<HTMLButtonElement>('[data-menu-opens]');
  const links = document.getElementById(button?.getAttribute('aria-controls') ?? '');
  if (!button || !links) return;
  const openClass = button.dataset.menuOpens!;

  const toggleMenu = (isOpen?: boolean) => {
    button.setAttribute('aria-expanded', String(links.classList.toggle(openClass, isOpen)));
  };
  button.addEventListener('click', () => toggleMenu());
  links.addEventListener('click', ({ target }) => {
    if ((target as Element).closest('a') && innerWidth <= 900) toggleMenu(false);
  });
}
