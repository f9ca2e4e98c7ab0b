namespace Rollendra.Game.Blocks;

/// <summary>How the inspector shows an attribute.</summary>
[Flags]
public enum AttributeModifier
{
    None = 0,

    /// <summary>A file in the folder of the level or block.</summary>
    ResourcePath = 1,
    SaveAssetAsBytes = 1,

    /// <summary>A slider from the parameter "min" to "max". The parameter "format" says how the value is shown.</summary>
    Slider = 2,
    Curve2D = 4,
    Curve3D = 8,

    /// <summary>Hidden until the user switches the fragment from "Basic" to "Advanced".</summary>
    Advanced = 16,

    /// <summary>A sound in the folder of the level or block.</summary>
    ResourceAudio = 32,
    CurveNoHandles = 64,
}
