/** For a record that is made on this device: chance and the time, in hexadecimal. */
export const newId = (between = '') => Math.random().toString(16).slice(2) + between + Date.now().toString(16);
