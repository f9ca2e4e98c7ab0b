namespace Rollendra.Engine.Scene;

/// <summary>Those of the 32 layers that mean something to the engine; all others are the game's to name.</summary>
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
