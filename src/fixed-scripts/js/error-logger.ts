/** Sends every fault that a page can see to the backend's health log, and changes nothing that the page sees. */

const ERROR_API = '/api/health/log-error';
const LOG_ENABLED = true;

interface ErrorLogRecord {
  error_type: string;
  severity: 'critical' | 'error' | 'warning' | 'info';
  message: string;
  stack_trace: string;
}

const printError = console.error.bind(console);
const printWarning = console.warn.bind(console);
// Kept from before the wrapper below, so that a failing log is not itself reported.
const send = window.fetch.bind(window);

/** Addresses carry one-time tokens of invitations and password resets, which have no place in a log. */
const withoutQueryValues = (text: string) => text.replace(/([?&][^=&#\s]+=)[^&#\s"']+/g, '$1…');

function getUserId(): unknown {
  try {
    return JSON.parse(localStorage.getItem('currentUser') ?? '{}')?.id ?? null;
  } catch {
    return null;
  }
}

function sendErrorToBackend({ message, stack_trace, ...kind }: ErrorLogRecord) {
  if (!LOG_ENABLED) return;
  send(ERROR_API, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      ...kind,
      message: withoutQueryValues(message),
      stack_trace: withoutQueryValues(stack_trace),
      url: withoutQueryValues(location.href),
      user_id: getUserId(),
    }),
  }).catch((error) => console.debug('Error logging failed:', error));
}

/** Whatever a page throws or prints can be reported, and reporting it never throws. */
function report(record: () => ErrorLogRecord) {
  try {
    sendErrorToBackend(record());
  } catch (error) {
    console.debug('Error logging failed:', error);
  }
}

const stackOf = (thrown: unknown) => (thrown as Error | undefined)?.stack ?? new Error('Reported here').stack ?? '';

function asText(value: unknown) {
  // An error has no fields to turn into JSON.
  if (typeof value !== 'object' || value === null || value instanceof Error) return String(value);
  try {
    return JSON.stringify(value);
  } catch {
    return String(value);
  }
}

console.error = (...words) => {
  printError(...words);
  report(() => ({
    error_type: 'console_error',
    severity: 'error',
    message: words.map(asText).join(' '),
    stack_trace: stackOf(words[0]),
  }));
};

console.warn = (...words) => {
  printWarning(...words);
  report(() => ({
    error_type: 'console_warning',
    severity: 'warning',
    message: words.map(String).join(' '),
    stack_trace: stackOf(undefined),
  }));
};

addEventListener('error', ({ message, error }) =>
  report(() => ({
    error_type: 'uncaught_error',
    severity: 'critical',
    message: message || 'Uncaught error',
    stack_trace: stackOf(error),
  })),
);

addEventListener('unhandledrejection', ({ reason }) =>
  report(() => ({
    error_type: 'unhandled_promise',
    severity: 'error',
    message: reason ? String(reason) : 'Unhandled promise rejection',
    stack_trace: stackOf(reason),
  })),
);

window.fetch = async (input, init) => {
  try {
    const response = await send(input, init);
    if (response.status >= 400) void reportRefusal(input, response.clone());
    return response;
  } catch (error) {
    report(() => ({
      error_type: 'network_error',
      severity: 'critical',
      message: `Network Error: ${(error as Error).message} - ${String(input)}`,
      stack_trace: stackOf(error),
    }));
    throw error;
  }
};

async function reportRefusal(input: RequestInfo | URL, response: Response) {
  const body = await response.text().catch(() => '');
  report(() => ({
    error_type: 'api_error',
    severity: response.status >= 500 ? 'critical' : 'error',
    message: `API Error: ${response.status} ${response.statusText} - ${String(input)}`,
    stack_trace: body.slice(0, 1000),
  }));
}

addEventListener('load', () =>
  report(() => ({
    error_type: 'page_load',
    severity: 'info',
    message: `Page loaded: ${location.href}`,
    stack_trace: '',
  })),
);

console.log('[Brontavel] Error logging enabled - all errors will be sent to health dashboard');
