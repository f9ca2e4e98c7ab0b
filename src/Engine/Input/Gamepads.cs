/*
 * Tracks which gamepads are plugged in and remembers the unplugged ones, so that a returning
 * device gets its old object back. Connect and Disconnect move a pad between the two lists and
 * raise their event last, when the lists and the pad's flag are up to date. Clear disconnects the
 * pads and then forgets them.
 */
using Rollendra.Engine.App;

namespace Rollendra.Engine.Input;

/// <summary>The gamepads that are plugged in.</summary>
public static class Gamepads
{
    private static readonly List<Gamepad> connected = [];
    private static readonly List<Gamepad> unplugged = [];

    public static event Action<Gamepad>? OnConnected, OnDisconnected;

    public static IReadOnlyList<Gamepad> Connected => connected;

    /// <summary>Adds a gamepad. One that was connected before gets the same <see cref="Gamepad"/> instance again.</summary>
    public static Gamepad Connect(string name, string guid)
    {
        var pad = unplugged.Find(known => known.Guid == guid) ?? new Gamepad(name, guid);
        unplugged.Remove(pad);
        connected.Add(pad);
        pad.Connected = true;
        OnConnected.NotifyAll(pad);
        return pad;
    }

    public static void Disconnect(Gamepad pad)
    {
        if (!connected.Remove(pad)) return;
        unplugged.Add(pad);
        pad.Release();
        pad.Connected = false;
        OnDisconnected.NotifyAll(pad);
    }

    internal static void EndFrame()
    {
        foreach (var pad in connected) pad.EndFrame();
    }

    internal static void Clear()
    {
        foreach (var pad in connected.ToArray()) Disconnect(pad);
        // This has to come last, because each Disconnect puts its pad in this list.
        unplugged.Clear();
    }
}
