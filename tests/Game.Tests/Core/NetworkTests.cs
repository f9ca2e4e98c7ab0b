/*
 * Runs downloads and time requests against small servers on the loopback address, so that no other
 * machine is involved. Each helper starts a server, answers one request in a background task and
 * makes the client call in the foreground. The download tests pass a raw HTTP response as text and
 * then compare the contents of a temporary folder, listed as `name=text`. The time test does the
 * same over UDP with the last bytes of a response.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public sealed class NetworkTests : IDisposable
{
    private readonly TemporaryFolder folder = new();

    public void Dispose() => folder.Dispose();

    private sealed class ReportedProgress : IProgress<float>
    {
        public List<float> Values { get; } = [];

        public void Report(float value) => Values.Add(value);
    }

    /// <summary>Downloads from a server that sends this response and hangs up.</summary>
    private static async Task Download(string response, string file, IProgress<float>? progress = null)
    {
        // Port 0 lets the system pick a free port, which LocalEndpoint then supplies for the
        // address below.
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        var serving = Task.Run(async () =>
        {
            using var peer = await server.AcceptTcpClientAsync();
            await using var stream = peer.GetStream();
            // Waits until some of the request has arrived before answering. Its contents don't
            // matter to the tests.
            await stream.ReadAtLeastAsync(new byte[4096], 1);
            await stream.WriteAsync(Encoding.ASCII.GetBytes(response));
        });

        using var client = new HttpClient();
        await client.DownloadToFile($"http://{server.LocalEndpoint}/level.zip", file, progress);
        // Reached only if the download succeeded. It then passes on any exception from the
        // server's task.
        await serving;
    }

    [Fact]
    public async Task A_download_reports_its_progress_and_replaces_the_file()
    {
        folder.WithFiles("level.zip=old");
        var progress = new ReportedProgress();
        var body = new string('x', 200_000);

        await Download($"HTTP/1.1 200 OK\r\nContent-Length: {body.Length}\r\n\r\n{body}", folder["level.zip"], progress);

        Assert.Equal([$"level.zip={body}"], folder.Files());
        // Compared with its sorted copy, the progress may repeat a value but must not fall.
        Assert.Equal(progress.Values.Order(), progress.Values);
        Assert.True(progress.Values.Count > 2);

        // After the last bytes, and at the end.
        Assert.Equal([1, 1], progress.Values.TakeLast(2));
    }

    [Fact]
    public async Task A_download_of_unknown_length_reports_no_progress()
    {
        var progress = new ReportedProgress();
        // Without a Content-Length, the body ends when the connection closes, so there is no total
        // to measure progress against.
        await Download("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\nabc", folder["a"], progress);
        Assert.Equal(["a=abc"], folder.Files());
        Assert.Empty(progress.Values);
    }

    /// <summary>
    /// The second response promises 9 bytes but sends 3, so it fails only after a part of the body
    /// has arrived.
    /// </summary>
    [Theory]
    [InlineData("HTTP/1.1 404 Not Found\r\nContent-Length: 3\r\n\r\nabc")]
    [InlineData("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nabc")]
    public async Task A_failed_or_incomplete_download_leaves_the_old_file(string response)
    {
        folder.WithFiles("level.zip=old");
        await Assert.ThrowsAnyAsync<Exception>(() => Download(response, folder["level.zip"]));
        await Assert.ThrowsAnyAsync<Exception>(() => Download(response, folder["level.zip"], new ReportedProgress()));
        Assert.Equal(["level.zip=old"], folder.Files());
    }

    /// <summary>Asks a time server (NTP) on this machine for the time.</summary>
    /// <param name="time">The last 8 bytes of its response, in hexadecimal. If null, it doesn't respond.</param>
    /// <param name="length">The bytes that it sends. A complete response has 48.</param>
    private static DateTime AskForTime(string? time, int length = 48)
    {
        using var server = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        var serving = Task.Run(async () =>
        {
            // The first byte says that a client asks.
            var request = await server.ReceiveAsync();
            Assert.Equal([0x1B, .. new byte[47]], request.Buffer);
            if (time == null) return;
            // The time fills bytes 40 to 47, so a length of 47 cuts off its last byte.
            byte[] response = [.. new byte[40], .. Convert.FromHexString(time)];
            await server.SendAsync(response.AsMemory(0, length), request.RemoteEndPoint);
        });

        try
        {
            return Utils.AskForTime((IPEndPoint)server.Client.LocalEndPoint!);
        }
        finally
        {
            // Waits even if the request failed, so that the server isn't disposed while its task
            // still uses it, and a failed assertion in the task fails the test.
            serving.Wait();
        }
    }

    [Fact]
    public void A_time_servers_response_must_be_complete_and_contain_a_time()
    {
        // The seconds since 1900, and half a second.
        const string time = "E57A180080000000";
        // The first 4 bytes are 0xE57A1800 = 3,849,984,000 seconds. The last 4 are a fraction of
        // 2^32: 0x80000000 is 500 milliseconds.
        Assert.Equal(new DateTime(2022, 1, 1, 0, 0, 0, 500, DateTimeKind.Utc), AskForTime(time));
        Assert.Throws<InvalidDataException>(() => AskForTime("0000000000000000"));
        Assert.Throws<InvalidDataException>(() => AskForTime(time, length: 47));
        Assert.Throws<SocketException>(() => AskForTime(null));
    }
}
