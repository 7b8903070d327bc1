export interface IceServer {
  urls: string[];
  username?: string;
  credential?: string;
}

type Settings = Readonly<Record<string, string | undefined>>;

/** What helps two clients to find each other, as the settings name it. Two browsers on one machine need nothing. */
export function iceServersOf(settings: Settings = process.env): IceServer[] {
  const stun = addresses(settings.STUN_SERVERS);
  const turn = addresses(settings.TURN_SERVERS);
  return [
    ...(stun.length > 0 ? [{ urls: stun }] : []),
    ...(turn.length > 0
      ? [{ urls: turn, username: settings.TURN_USERNAME ?? '', credential: settings.TURN_CREDENTIAL ?? '' }]
      : []),
  ];
}

const addresses = (value = ''): string[] =>
  value
    .split(',')
    .map((address) => address.trim())
    .filter(Boolean);
