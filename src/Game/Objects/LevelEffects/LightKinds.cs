using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Levels store these names, so don't rename the members.</summary>
public enum LightType { Directional, Point, Spot }

/// <summary>Levels store these names, so don't rename the members.</summary>
public enum ShadowType { None, Hard, Soft }

/// <summary>Translates between the kinds of lights and shadows that levels store and those of the renderer.</summary>
internal static class LightKinds
{
    public static Engine.Graphics.LightType ToEngine(this LightType value) => value switch
    {
        LightType.Directional => Engine.Graphics.LightType.Directional,
        LightType.Point => Engine.Graphics.LightType.Point,
        LightType.Spot => Engine.Graphics.LightType.Spot,
        _ => throw new ArgumentOutOfRangeException(nameof(value), value, null),
    };

    public static LightShadows ToEngine(this ShadowType value) => value switch
    {
        ShadowType.None => LightShadows.None,
        ShadowType.Hard => LightShadows.Hard,
        ShadowType.Soft => LightShadows.Soft,
        _ => throw new ArgumentOutOfRangeException(nameof(value), value, null),
    };

    public static LightType ToLevel(this Engine.Graphics.LightType value) => value switch
    {
        Engine.Graphics.LightType.Directional => LightType.Directional,
        Engine.Graphics.LightType.Point => LightType.Point,
        Engine.Graphics.LightType.Spot => LightType.Spot,
        _ => throw new ArgumentOutOfRangeException(nameof(value), value, null),
    };

    public static ShadowType ToLevel(this LightShadows value) => value switch
    {
        LightShadows.None => ShadowType.None,
        LightShadows.Hard => ShadowType.Hard,
        LightShadows.Soft => ShadowType.Soft,
        _ => throw new ArgumentOutOfRangeException(nameof(value), value, null),
    };
}
