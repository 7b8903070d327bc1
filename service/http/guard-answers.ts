import type { FastifyInstance } from 'fastify';

/** What keeps browsers from guessing: a file is what its type says, and other sites learn no more than our address. */
export function guardAnswers(app: FastifyInstance): void {
  app.addHook('onRequest', async (_request, reply) => {
    reply.header('X-Content-Type-Options', 'nosniff').header('Referrer-Policy', 'strict-origin-when-cross-origin');
  });
}
