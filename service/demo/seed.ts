import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';

/** Fills an empty service with people who have been talking for a while. */
export async function seedDemo(service: Service): Promise<void> {
  const people: [login: string, username: string][] = [
    ['anna', 'Анна Вересова'],
    ['igor', 'Игорь Ладогин'],
  ];
  for (const [login, username] of people) {
    const id = service.state.nextId('user');
    const user: UserRow = {
      id,
      username,
      login,
      statuses: [],
      settings: {},
      privacy: {},
      createdAt: new Date().toISOString(),
    };
    service.users.set(id, user);
  }
}
