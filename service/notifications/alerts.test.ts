/*
 * Follows emergency alerts between two users, from permission to closing. The tests share one
 * service and their order matters: the first leaves Igor open to alerts from everyone and Anna
 * unblocked, which the second needs.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let anna: TestClient;
let igor: TestClient;

beforeAll(async () => {
  service = await startTestService();
  [anna, igor] = await Promise.all([service.join('anna'), service.join('igor')]);
});
afterAll(() => service.close());

/**
 * For a known template, the title and description of the request are not read.
 */
const help = (requestId: string, more: object = {}) => ({
  recipientId: String(igor.userId),
  templateId: 'help',
  requestId,
  title: '',
  description: '',
  ...more,
});

it('accepts alerts only from users whom the recipient allows', async () => {
  // Igor has not changed his settings yet, so this shows that alerts are refused by default.
  expect((await anna.fetch('POST /emergency-alerts', help('r-0'))).status).toBe(403);
  await igor.call('PUT /privacy', { emergencyAlertsVisibility: 'everyone' });
  await igor.call(`POST /users/${anna.userId}/block`, { blocked: true });
  // A block outweighs the open setting.
  expect((await anna.fetch('POST /emergency-alerts', help('r-0'))).status).toBe(403);
  await igor.call(`POST /users/${anna.userId}/block`, { blocked: false });
  // The refused attempts left no row, so r-0 is still treated as a new request.
  expect((await anna.fetch('POST /emergency-alerts', help('r-0', { templateId: 'other' }))).status).toBe(400);
  expect(await igor.heard('emergency:alert')).toEqual([]);
});

it('sends an alert once for repeated requests, until the recipient closes it', async () => {
  // The key has the 43 characters that sharePosition demands, and its repeated letter is easy to
  // look for in the events below.
  const location = { lat: 59.9, lng: 30.3, measuredAt: new Date().toISOString(), refreshToken: 'k'.repeat(43) };
  const [first, second] = [
    await anna.fetch('POST /emergency-alerts', help('r-1', { location })),
    await anna.fetch('POST /emergency-alerts', help('r-1', { location })),
  ];
  expect(second.data).toEqual(first.data);
  const alert = await igor.event('emergency:alert');
  expect(alert).toMatchObject({
    id: expect.stringMatching(/^user:/),
    source: 'user',
    senderLogin: 'anna',
    locationShare: { shareId: expect.stringMatching(/^emergency:/) },
  });
  // The one alert was taken by event above, so an empty list means that the repeat announced
  // nothing.
  expect(await igor.heard('emergency:alert')).toEqual([]);
  expect((await igor.event('message:new')).message.attachments).toMatchObject([
    { kind: 'location', meta: { live: true } },
  ]);
  // The key serves to continue the live position and must not reach the recipient.
  expect(JSON.stringify(igor.events)).not.toContain('kkkk');

  // A second connection of Igor shows that closing an alert reaches his other devices.
  const tablet = await service.connect(igor.userId);
  const path = `/emergency-alerts/${encodeURIComponent(String(alert.id))}/dismiss`;
  // The sender can't close the alert, and it stays pending.
  expect((await anna.fetch(`POST ${path}`)).status).toBe(404);
  expect((await igor.fetch('GET /emergency-alerts/pending')).data.alerts).toHaveLength(1);
  await igor.fetch(`POST ${path}`);
  // The second call finds nothing pending and tells nobody, so Anna gets a single response.
  await igor.fetch(`POST ${path}`);
  expect(await tablet.event('emergency:cancel')).toEqual({ id: alert.id });
  expect((await anna.event('emergency:response')).response).toBe('Igor знает о ней');
  expect(await anna.heard('emergency:response')).toEqual([]);
  expect((await igor.fetch('GET /emergency-alerts/pending')).data.alerts).toEqual([]);
});
