namespace Rollendra.Game.Data;

/// <summary>A human or computer player. Two players with the same slot are equal.</summary>
public sealed class Player : IEquatable<Player>
{
    public PlayerSlot Slot;
    public ActorType ActorType;
    public string? Name;

    /// <summary>RGB colour in hexadecimal digits, such as "0xff3333".</summary>
    public string? Color;

    /// <summary>Creates a player for each of the four slots.</summary>
    public static List<Player> Defaults =>
    [
        new() { Slot = PlayerSlot.P1, Name = "P1", Color = "0xff3333" },
        new() { Slot = PlayerSlot.P2, Name = "P2", Color = "0x3333ff" },
        new() { Slot = PlayerSlot.P3, Name = "P3", Color = "0xffff33" },
        new() { Slot = PlayerSlot.P4, Name = "P4", Color = "0x5cb725" },
    ];

    public bool Equals(Player? other) => other is not null && other.Slot == Slot;
    public override bool Equals(object? other) => Equals(other as Player);
    public override int GetHashCode() => (int)Slot;
    public static bool operator ==(Player? a, Player? b) => a is null ? b is null : a.Equals(b);
    public static bool operator !=(Player? a, Player? b) => !(a == b);
}
