using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Changes everything that the camera on the same object draws, as long as the filter is enabled.</summary>
public abstract class CameraFilter : Component
{
    internal abstract void Apply(FilterPass pass);
}

public sealed class BlurFilter : CameraFilter
{
    /// <summary>In hundredths of the picture's height.</summary>
    public float Radius = 2;

    internal override void Apply(FilterPass pass) => pass.Blur(Radius / 100);
}

public sealed class GreyscaleFilter : CameraFilter
{
    /// <summary>From 0 for all colour to 1 for none.</summary>
    public float Amount = 1;

    internal override void Apply(FilterPass pass) => pass.Recolor(Amount, Color.White);
}

/// <summary>Makes the picture's colours stronger or weaker, then darker or lighter, and adds a colour to them.</summary>
public sealed class GradeFilter : CameraFilter
{
    public float Saturation = 1;
    public float Brightness = 1;
    public Color Lift = Color.Black;

    internal override void Apply(FilterPass pass) => pass.Recolor(1 - Saturation, new Color(Brightness, Brightness, Brightness), Lift);
}

/// <summary>Multiplies the picture by a material's colour. Nothing else of the material is used.</summary>
public sealed class PostProcessCameraEffect : CameraFilter
{
    /// <summary>If null, the picture stays as it is.</summary>
    public Material? material;

    internal override void Apply(FilterPass pass)
    {
        if (material is not null) pass.Recolor(0, material.Color);
    }
}
