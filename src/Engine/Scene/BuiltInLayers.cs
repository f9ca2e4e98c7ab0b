namespace Rollendra.Engine.Scene;

/// <summary>The layers that have a meaning for the engine. There are 32 in all; the game decides what the others mean.</summary>
public static class BuiltInLayers
{
    public const int Default = 0;
    public const int IgnoreRaycast = 2;

    /// <summary>Bodies that marbles pass through.</summary>
    public const int Debris = 10;

    public const uint All = uint.MaxValue;

    /// <summary>The layers that casts search by default: all except <see cref="IgnoreRaycast"/>.</summary>
    public const uint Raycast = ~(1u << IgnoreRaycast);
}
