using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Base class of post-processing effects for the camera on the same object.</summary>
public abstract class CameraFilter : Component
{
    internal abstract void Apply(FilterPass pass);
}

public sealed class BlurFilter : CameraFilter
{
    /// <summary>In percent of the picture's height.</summary>
    public float Radius = 2;

    internal override void Apply(FilterPass pass) => pass.Blur(Radius / 100);
}

public sealed class GreyscaleFilter : CameraFilter
{
    /// <summary>From 0 (full colour) to 1 (grey).</summary>
    public float Amount = 1;

    internal override void Apply(FilterPass pass) => pass.Recolor(Amount, Color.White);
}

/// <summary>Colour grading: changes the saturation, then the brightness, and then adds a colour.</summary>
public sealed class GradeFilter : CameraFilter
{
    public float Saturation = 1;
    public float Brightness = 1;
    public Color Lift = Color.Black;

    internal override void Apply(FilterPass pass) => pass.Recolor(1 - Saturation, new Color(Brightness, Brightness, Brightness), Lift);
}

/// <summary>Multiplies the picture by a material's colour. Its other properties have no effect.</summary>
public sealed class PostProcessCameraEffect : CameraFilter
{
    /// <summary>If null, the filter has no effect.</summary>
    public Material? material;

    internal override void Apply(FilterPass pass)
    {
        if (material is not null) pass.Recolor(0, material.Color);
    }
}
