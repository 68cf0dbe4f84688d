/*
 * Draws the screen that belongs to the current path and swaps it in place as the visitor moves on.
 * A button hands a route to open, which changes the address and calls draw; draw looks the path up
 * in screens and renders the template it finds. The back and forward buttons reach the same draw
 * through popstate, so the address is the only state that the screens share. The last lines add
 * the styles, listen for popstate and draw for the first time.
 */
import { html, nothing, render } from 'lit-html';

/** An early front door in a single page: three fixed screens, drawn into the element "root" by their route. */

const styles = `
  #root { display: grid; place-items: center; min-height: 100vh; padding: 16px; background: #f4f6f9; }
  #root main { display: grid; gap: 16px; width: min(100%, 640px); padding: 32px; border-radius: 14px; background: #fff; color: #17202e; font: 16px/1.5 system-ui, sans-serif; text-align: center; }
  #root h1, #root p { margin: 0; }
  #root form { display: grid; gap: 12px; text-align: left; }
  #root label { display: grid; gap: 4px; }
  #root input { min-height: 44px; padding: 0 12px; border: 1px solid #7b879b; border-radius: 8px; font: inherit; }
  #root nav { display: flex; flex-wrap: wrap; justify-content: center; gap: 8px; }
  #root button { min-height: 44px; padding: 0 16px; border: 0; border-radius: 8px; background: #b54708; color: #fff; font: inherit; cursor: pointer; }
`;

/**
 * Looked up once, so the element has to be in the document before this script runs. Without it
 * draw does nothing.
 */
const root = document.getElementById('root');

/**
 * pushState changes the address without firing popstate, so the new screen has to be drawn here.
 * The address must change first, because draw reads it.
 */
function open(route: string) {
  history.pushState(null, '', route);
  draw();
}

const home = () => html`
  <main>
    <h1>🚀 Brontavel - AI Construction Management</h1>
    <p>Manage your projects with AI-powered automation.</p>
    <nav>
      <button @click=${() => open('/register')}>Get Started</button>
      <button @click=${() => open('/dashboard')}>Go to Dashboard</button>
      <button @click=${() => open('/matrix')}>Operative Matrix</button>
      <button @click=${() => window.open('/operative/operative-dashboard', '_blank', 'noopener,noreferrer')}>
        Live Operative Dashboard
      </button>
    </nav>
  </main>
`;

/**
 * Keeps the link from loading the page again; the screen is changed by open instead.
 */
const goHome = (event: Event) => {
  event.preventDefault();
  open('/');
};

/**
 * The form has no submit handler: the browser itself posts the fields and leaves this page.
 */
const registration = () => html`
  <main>
    <h1>Register for Brontavel</h1>
    <form method="post" action="/register">
      <label>Username: <input name="username" autocomplete="username" required /></label>
      <label>Email: <input type="email" name="email" autocomplete="email" required /></label>
      <label>Password: <input type="password" name="password" autocomplete="new-password" required /></label>
      <button>Register</button>
    </form>
    <p>Already registered? <a href="/" @click=${goHome}>Go to Home</a></p>
  </main>
`;

/**
 * The figures are fixed text, and the button loads "/" afresh instead of drawing it in place.
 */
const dashboard = () => html`
  <main>
    <h1>📊 Brontavel Dashboard</h1>
    <p>Ongoing Projects: <strong>5 Active</strong></p>
    <p>Compliance Alerts: <strong>2 High-Risk Incidents</strong></p>
    <p>Financial Overview: <strong>£200,000 Invoiced</strong></p>
    <nav><button @click=${() => location.assign('/')}>Logout</button></nav>
  </main>
`;

/**
 * Keys are compared with the whole pathname: "/register" finds its screen, "/register/" finds
 * none.
 */
const screens: Record<string, () => unknown> = { '/': home, '/register': registration, '/dashboard': dashboard };

/**
 * A path without a screen renders nothing, which empties what lit drew before.
 */
function draw() {
  if (root) render(screens[location.pathname]?.() ?? nothing, root);
}

const sheet = document.createElement('style');
sheet.textContent = styles;
document.head.append(sheet);
addEventListener('popstate', draw);
draw();
