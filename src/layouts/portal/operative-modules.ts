import type { NavigationGroup } from './modules.ts';

/** What an operative needs most, from any screen. The home screen's tiles lead to the rest. */
export const operativeNavigation: readonly NavigationGroup[] = [
  {
    modules: [
      { label: 'Home', address: '/operative/operative-dashboard', icon: 'house' },
      {
        label: 'Signatures',
        address: '/operative/my-outstanding-signatures',
        icon: 'pen-line',
        permission: 'rams.view',
      },
      {
        label: 'Report a hazard',
        address: '/operative/operative-safety',
        icon: 'circle-alert',
        permission: 'safety_hub.view',
      },
      { label: 'Inspections', address: '/forms-digital', icon: 'clipboard-list' },
      { label: 'Vibration watch', address: '/operative/watch-connect', icon: 'watch' },
      {
        label: 'Training and cards',
        address: '/training-matrix',
        icon: 'graduation-cap',
        permission: 'training_matrix.view',
      },
      { label: 'Mileage', address: '/field/mileage', icon: 'route' },
      { label: 'Profile', address: '/operative/operative-profile', icon: 'user' },
    ],
  },
];
