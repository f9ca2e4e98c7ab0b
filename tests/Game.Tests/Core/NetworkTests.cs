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

    private sealed class Heard : IProgress<float>
    {
        public List<float> Values { get; } = [];

        public void Report(float value) => Values.Add(value);
    }

    /// <summary>Downloads from a server that gives this one answer and hangs up.</summary>
    private static async Task Download(string answer, string file, IProgress<float>? progress = null)
    {
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        var serving = Task.Run(async () =>
        {
            using var peer = await server.AcceptTcpClientAsync();
            await using var stream = peer.GetStream();
            await stream.ReadAtLeastAsync(new byte[4096], 1);
            await stream.WriteAsync(Encoding.ASCII.GetBytes(answer));
        });

        using var client = new HttpClient();
        await client.DownloadToFile($"http://{server.LocalEndpoint}/level.zip", file, progress);
        await serving;
    }

    [Fact]
    public async Task A_download_tells_how_far_it_is_and_replaces_the_file()
    {
        folder.With("level.zip=old");
        var heard = new Heard();
        var body = new string('x', 200_000);

        await Download($"HTTP/1.1 200 OK\r\nContent-Length: {body.Length}\r\n\r\n{body}", folder["level.zip"], heard);

        Assert.Equal([$"level.zip={body}"], folder.Files());
        Assert.Equal(heard.Values.Order(), heard.Values);
        Assert.True(heard.Values.Count > 2);
        Assert.Equal([1, 1], heard.Values.TakeLast(2));
    }

    [Fact]
    public async Task Without_a_length_there_is_no_progress()
    {
        var heard = new Heard();
        await Download("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\nabc", folder["a"], heard);
        Assert.Equal(["a=abc"], folder.Files());
        Assert.Empty(heard.Values);
    }

    [Theory]
    [InlineData("HTTP/1.1 404 Not Found\r\nContent-Length: 3\r\n\r\nabc")]
    [InlineData("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nabc")]
    public async Task An_error_page_or_a_cut_off_file_changes_nothing(string answer)
    {
        folder.With("level.zip=old");
        await Assert.ThrowsAnyAsync<Exception>(() => Download(answer, folder["level.zip"]));
        await Assert.ThrowsAnyAsync<Exception>(() => Download(answer, folder["level.zip"], new Heard()));
        Assert.Equal(["level.zip=old"], folder.Files());
    }

    /// <summary>Asks a server whose response of 48 bytes ends with the given hexadecimal ones. If null, there is no response.</summary>
    private static DateTime Ask(string? end, int length = 48)
    {
        using var server = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        var serving = Task.Run(async () =>
        {
            var question = await server.ReceiveAsync();
            Assert.Equal([0x1B, .. new byte[47]], question.Buffer);
            if (end == null) return;
            byte[] answer = [.. new byte[40], .. Convert.FromHexString(end)];
            await server.SendAsync(answer.AsMemory(0, length), question.RemoteEndPoint);
        });

        try
        {
            return Utils.AskForTime((IPEndPoint)server.Client.LocalEndPoint!);
        }
        finally
        {
            serving.Wait();
        }
    }

    [Fact]
    public void A_time_server_is_believed_only_when_it_tells_the_time()
    {
        Assert.Equal(new DateTime(2022, 1, 1, 0, 0, 0, 500, DateTimeKind.Utc), Ask("E57A180080000000"));
        Assert.Throws<InvalidDataException>(() => Ask("0000000000000000"));
        Assert.Throws<InvalidDataException>(() => Ask("E57A180080000000", length: 47));
        Assert.Throws<SocketException>(() => Ask(null));
    }
}
