/*
 * Sends a request through XMLHttpRequest but settles as `fetch` would, with a `Response` or a
 * rejection, so that `send` in request.ts can use either.
 */
import { backendBase, joinUrl } from './base.ts';
import type { ApiOptions } from './request.ts';
import { maybeHandleAuthFailureResponse } from './wrapper.ts';

/** For a request's `via`: `fetch` cannot tell how much of a body has gone. `report` gets a share from 0 to 1. */
export const withProgress =
  (report: (share: number) => void): ApiOptions['via'] =>
  (address, { method = 'POST', headers = {}, body, credentials, signal }) =>
    new Promise((resolve, reject) => {
      // A signal that has already aborted fires no further event, so the listener below would
      // never stop this request.
      if (signal?.aborted) return reject(signal.reason);
      const request = new XMLHttpRequest();
      request.open(method, joinUrl(backendBase(), address));
      request.withCredentials = credentials === 'include';
      for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
      request.upload.onprogress = ({ loaded, total }) => total > 0 && report(loaded / total);
      request.onerror = () => reject(new TypeError('The request did not get through'));
      // Passing on the signal's reason keeps the name `TimeoutError`, by which `tellPlainly` tells
      // a late answer from a lost connection.
      request.onabort = () => reject(signal?.reason);
      request.onload = () => {
        // `Response` throws when a status such as 204 comes with a body, even an empty string,
        // hence `null`.
        const response = new Response(request.responseText || null, { status: request.status });
        void maybeHandleAuthFailureResponse(response, new Headers(headers).get('Authorization') ?? '');
        resolve(response);
      };
      signal?.addEventListener('abort', () => request.abort());
      request.send(body as XMLHttpRequestBodyInit);
    });
