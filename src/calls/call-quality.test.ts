/*
 * Checks the video rules on three levels: the choice of limits as a pure function, their effect
 * over time through a QualityMonitor on a fake connection, and the reading of browser statistics.
 * The second advances fake timers; the third reads twice with one sample map, because loss from
 * packet counts needs an earlier reading.
 */
import { describe, expect, it, vi } from 'vitest';
import { type PacketSample, readCallLinkHealth, videoQualityForBandwidth } from './call-quality';
import { QualityMonitor } from './quality-monitor';

/**
 * The keys need not match the report ids, as readCallLinkHealth looks only at the values.
 */
const report = (...reports: object[]) =>
  new Map(reports.map((one, index) => [String(index), one])) as unknown as RTCStatsReport;

const GOOD = { available: 0, packetLoss: 0, roundTripTime: 0, jitter: 0, cpuLimited: false, allowRecovery: false };

describe('the video of a call', () => {
  // The first row gives (1,000,000 - 80,000) * 0.75 = 690,000, just under the 700,000 needed for
  // full size. An estimate of 3,000,000 cannot lift 500,000 by itself; with allowRecovery, one
  // step reaches 500,000 * 1.2. At 50,000 the share left for video is negative, so the minimum of
  // 32,000 applies.
  it.each([
    ['a clean link with its estimate', 1_000_000, 1_800_000, {}, [690_000, 24, 1.5]],
    ['some loss', 0, 1_000_000, { packetLoss: 0.05 }, [800_000, 30, 1]],
    ['much loss', 0, 1_000_000, { packetLoss: 0.15 }, [550_000, 24, 1.5]],
    ['a long way', 0, undefined, { roundTripTime: 0.6 }, [700_000, 30, 1]],
    ['a link that has not proved itself', 3_000_000, 500_000, {}, [500_000, 24, 1.5]],
    ['a link that has', 3_000_000, 500_000, { allowRecovery: true }, [600_000, 24, 1.5]],
    ['the same without an estimate', 0, 500_000, { allowRecovery: true }, [600_000, 24, 1.5]],
    ['a slow processor', 0, 1_800_000, { cpuLimited: true }, [1_800_000, 20, 2]],
    ['hardly any bandwidth', 50_000, 100_000, {}, [32_000, 8, 4]],
  ])('adapts to %s', (_name, available, current, health, [maxBitrate, maxFramerate, scaleResolutionDownBy]) => {
    const limits = videoQualityForBandwidth(available, current, { ...GOOD, ...health });
    expect(limits).toEqual({ maxBitrate, maxFramerate, scaleResolutionDownBy });
  });

  it('keeps its quality while there is no sign of a problem', () => {
    expect(videoQualityForBandwidth(0, 500_000, GOOD)).toBeNull();
  });

  it('recovers after a bad phase, even in browsers without a bandwidth estimate', async () => {
    vi.useFakeTimers();
    let loss = 0.15;
    const parameters = { encodings: [{ maxBitrate: 1_800_000, maxFramerate: 30 }] };
    // setParameters drops its argument and getParameters returns one shared object, so the checks
    // below see only changes made to that object in place.
    const sender = { track: { kind: 'video' }, getParameters: () => parameters, setParameters: async () => {} };
    const connection = {
      connectionState: 'connected',
      getSenders: () => [sender],
      getStats: async () => report({ id: 'in', type: 'remote-inbound-rtp', timestamp: 0, fractionLost: loss }),
    };
    const monitor = new QualityMonitor();
    monitor.start(connection as unknown as RTCPeerConnection);
    await vi.advanceTimersByTimeAsync(15_000);
    // Severe loss multiplies the bitrate by 0.55 each time: five cuts take 1,800,000 to about
    // 90,600.
    expect(parameters.encodings[0]?.maxBitrate).toBeLessThan(100_000);
    loss = 0;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(parameters.encodings[0]).toMatchObject({ maxBitrate: 1_800_000, maxFramerate: 30 });
    monitor.stop();
    expect(vi.getTimerCount()).toBe(0);
    vi.useRealTimers();
  });
});

it('reads the state of the active connection and the losses of the other side', () => {
  const samples = new Map<string, PacketSample>();
  const pair = { type: 'candidate-pair', state: 'succeeded', timestamp: 50_000 };
  // Pair a is nominated, but the transport names b, so 900,000 counts and not 5. The report "old"
  // is 11 seconds behind the pair, over the limit of 10, so its total loss is ignored.
  const read = (packetsReceived: number, packetsLost: number, timestamp: number) =>
    readCallLinkHealth(
      report(
        { id: 't', type: 'transport', selectedCandidatePairId: 'b' },
        { ...pair, id: 'a', nominated: true, availableOutgoingBitrate: 5 },
        { ...pair, id: 'b', availableOutgoingBitrate: 900_000, currentRoundTripTime: 0.1 },
        { id: 'video', type: 'remote-inbound-rtp', timestamp, packetsReceived, packetsLost, roundTripTime: 0.3 },
        { id: 'old', type: 'remote-inbound-rtp', timestamp: 39_000, fractionLost: 1 },
        { id: 'o', type: 'outbound-rtp', kind: 'video', qualityLimitationReason: 'cpu' },
      ),
      samples,
    );
  expect(read(100, 0, 50_000)).toMatchObject({
    available: 900_000,
    packetLoss: 0,
    roundTripTime: 0.3,
    cpuLimited: true,
  });
  // Since the first reading, 90 packets arrived and 10 were lost: 10 / (90 + 10) = 0.1.
  expect(read(190, 10, 52_000).packetLoss).toBeCloseTo(0.1);
  expect([...samples.keys()]).toEqual(['video']);
});
