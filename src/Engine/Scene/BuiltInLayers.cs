namespace Rollendra.Engine.Scene;

/// <summary>Layers with a meaning for the engine. There are 32 layers in total, and the game defines the others.</summary>
public static class BuiltInLayers
{
    public const int Default = 0;
    public const int IgnoreRaycast = 2;

    /// <summary>Marbles don't collide with bodies on this layer.</summary>
    public const int Debris = 10;

    public const uint All = uint.MaxValue;

    /// <summary>Default layer mask of raycasts and shape casts: all layers except <see cref="IgnoreRaycast"/>.</summary>
    public const uint Raycast = ~(1u << IgnoreRaycast);
}
