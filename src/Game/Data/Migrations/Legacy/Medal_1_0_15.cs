namespace Rollendra.Game.Data;

/// <summary>A medal before 1.2.0. Medals of the same type are equal, even if their colours differ.</summary>
public sealed class Medal_1_0_15
{
    public MedalType_1_0_15 Type;
    public string? Color;

    public override bool Equals(object? obj) => obj is Medal_1_0_15 other && other.Type == Type;

    public override int GetHashCode() => (int)Type;
}
