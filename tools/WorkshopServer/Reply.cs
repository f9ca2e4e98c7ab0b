/*
 * Sends one HTTP response and spoils it in the chosen way. Send settles the status, the body and
 * how the length is announced, then Write puts the bytes on the line at the trouble's pace.
 * Troubles that can't finish normally leave Write through an exception, which Send turns into an
 * aborted connection.
 */
using System.Net;

namespace Rollendra.Tools.WorkshopServer;

/// <summary>A response, and what goes wrong when it's sent.</summary>
/// <param name="Place">The address to which the caller is redirected, if any.</param>
internal sealed record Reply(byte[] Body, Trouble Trouble, int Status = 200, string? Place = null)
{
    private const int SlowPieces = 8;

    public async Task Send(HttpListenerResponse response, CancellationToken ending)
    {
        var (status, body) = Trouble switch
        {
            Trouble.Missing => (404, "missing"u8.ToArray()),
            Trouble.Fail => (500, "out of order"u8.ToArray()),
            Trouble.Broken => (Status, Body[..(Body.Length / 2)]),
            _ => (Status, Body),
        };
        try
        {
            response.StatusCode = status;
            // Comes after the status, because Redirect sets 302 itself.
            if (Place != null) response.Redirect(Place);
            // Cut and Stall announce the full length although Write stops halfway. Broken
            // announces its halved body, so 1000 bytes become a complete response of 500.
            if (Trouble is Trouble.NoLength or Trouble.Trickle or Trouble.Endless) response.SendChunked = true;
            else response.ContentLength64 = body.Length;
            await Write(response.OutputStream, body, ending);
            response.Close();
        }
        catch (Exception error)
            when (error is IOException or HttpListenerException or OperationCanceledException or ObjectDisposedException)
        {
            response.Abort();
        }
    }

    private async Task Write(Stream line, byte[] body, CancellationToken ending)
    {
        switch (Trouble)
        {
            case Trouble.Cut or Trouble.Stall:
                await line.WriteAsync(body.AsMemory(0, body.Length / 2), ending);
                await Task.Delay(Trouble == Trouble.Stall ? Timeout.Infinite : 0, ending);
                throw new IOException("Cut on purpose.");
            case Trouble.Trickle or Trouble.Endless:
                var filling = new byte[Trouble == Trouble.Trickle ? 1 : 1 << 18];
                // Only a cancelled token or a failed write ends this loop.
                while (true)
                {
                    await line.WriteAsync(filling, ending);
                    await Task.Delay(Trouble == Trouble.Trickle ? 50 : 0, ending);
                }

            case Trouble.Slow:
                // The added 1 keeps the size above zero for an empty body and the count at eight
                // or fewer: 100 bytes make seven pieces of 13 and one of 9.
                foreach (var piece in body.Chunk(body.Length / SlowPieces + 1))
                {
                    await line.WriteAsync(piece, ending);
                    await Task.Delay(TimeSpan.FromSeconds(4) / SlowPieces, ending);
                }

                break;
            default:
                await Task.Delay(TimeSpan.FromSeconds(Trouble == Trouble.Late ? 2 : 0), ending);
                await line.WriteAsync(body, ending);
                break;
        }
    }
}
