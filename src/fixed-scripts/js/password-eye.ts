import { revealPasswords } from '../../ui/password-eye.ts';

if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', revealPasswords);
else revealPasswords();
