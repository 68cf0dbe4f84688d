import { html, render } from 'lit-html';
import { SimulatedBluetooth } from './bluetooth.ts';
import type { Movement } from './movements.ts';

/** Runs in the watch page before its own scripts: puts the simulated device in place, and a panel to move it with. */

const bluetooth = new SimulatedBluetooth();
Object.defineProperty(navigator, 'bluetooth', { value: bluetooth, configurable: true });
window.simulatedWatch = bluetooth;

const movementNames: [Movement, string][] = [
  ['still', 'Still'],
  ['breaker', 'Heavy tool'],
  ['grinder', 'Light tool'],
  ['swing', 'Arm swing'],
];

const place = document.createElement('section');
place.className = 'bv-card bv-cardBody';
place.style.borderStyle = 'dashed';
place.ariaLabel = 'Simulated watch';

function move(movement: Movement) {
  if (bluetooth.device) bluetooth.device.movement = movement;
  draw();
}

function draw() {
  const { device } = bluetooth;
  render(
    html`<p>
        <b>Simulated watch</b>
        <span class="bv-meta">On the wrist: ${device?.told.slice(-3).join(', ') || 'nothing yet'}</span>
      </p>
      <div class="bv-chips">
        ${movementNames.map(
          ([movement, name]) =>
            html`<button aria-pressed=${(device?.movement ?? 'still') === movement} @click=${() => move(movement)}>
              ${name}
            </button>`,
        )}
        <button @click=${() => bluetooth.device?.gatt.disconnect()}>Lose link</button>
        <button ?hidden=${device?.profile !== 'wristband'} @click=${() => device?.notify('b0 00 55')}>Battery</button>
      </div>`,
    place,
  );
}

function showPanel() {
  draw();
  document.querySelector('main > section')?.before(place);
}

addEventListener('simulated-watch', draw);
if (document.readyState === 'loading') addEventListener('DOMContentLoaded', showPanel);
else showPanel();
