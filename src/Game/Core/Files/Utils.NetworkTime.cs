using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using Rollendra.Game.Data;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    private const int timePort = 123;
    private const int timeoutMilliseconds = 1000;

    /// <summary>
    /// Requests the UTC time from a time server, because the clock of this device may be wrong. Fails if there's no valid response within a
    /// second, or if no server is set.
    /// </summary>
    public static Task<DateTime> GetNetworkTime()
    {
        var host = Context.Services.TimeServerHost.Trim();
        if (host == "") return Task.FromException<DateTime>(new InvalidOperationException("No time server is set."));

        return Task.Run(() =>
        {
            var address = Dns.GetHostAddresses(host, AddressFamily.InterNetwork).FirstOrDefault()
                ?? throw new SocketException((int)SocketError.HostNotFound);
            return AskForTime(new IPEndPoint(address, timePort));
        });
    }

    /// <summary>Requests the UTC time with the network time protocol (NTP).</summary>
    internal static DateTime AskForTime(IPEndPoint server)
    {
        // NTP packets have 48 bytes. The first byte contains the version of the protocol (3) and the mode (client).
        var packet = new byte[48];
        packet[0] = 0x1B;

        using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
        socket.ReceiveTimeout = timeoutMilliseconds;
        socket.Connect(server);
        socket.Send(packet);
        var received = socket.Receive(packet);

        // The response ends with the time at which it was sent: the seconds since 1900, and the fraction of a second in units of 2^-32.
        var seconds = BinaryPrimitives.ReadUInt32BigEndian(packet.AsSpan(40));
        var fraction = BinaryPrimitives.ReadUInt32BigEndian(packet.AsSpan(44));
        if (received < packet.Length || seconds == 0) throw new InvalidDataException($"{server} answered without a time.");

        var milliseconds = seconds * 1000L + (fraction * 1000L >> 32);
        return new DateTime(1900, 1, 1, 0, 0, 0, DateTimeKind.Utc).AddMilliseconds(milliseconds);
    }
}
