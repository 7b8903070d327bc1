import type { Socket } from 'socket.io-client';

/**
 * Connects anew when the line breaks just while it changes over to WebSocket. The library has stopped polling by then and
 * does not start again: nothing would arrive until its timeout. After the second break, the socket stays with polling.
 */
export function surviveBrokenUpgrades(socket: Socket): void {
  let breaks = 0;
  socket.io.on('open', () => {
    const { engine } = socket.io;
    let isUpgrading = false;
    engine.on('upgrading', () => {
      isUpgrading = true;
    });
    engine.on('upgrade', () => {
      isUpgrading = false;
    });
    engine.on('upgradeError', () => {
      // A connection that is closing needs no help.
      if (!isUpgrading || engine.readyState !== 'open') return;
      breaks += 1;
      if (breaks > 1) socket.io.opts.upgrade = false;
      socket.disconnect().connect();
    });
  });
}
