interface IceServer {
  urls: string[];
  username?: string;
  credential?: string;
}

type Settings = Readonly<Record<string, string | undefined>>;

/** The servers that help two clients to connect, from the settings. Two browsers on one machine need none. */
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
