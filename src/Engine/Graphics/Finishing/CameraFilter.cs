using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Changes the whole picture of the camera on the same object, for as long as it is enabled; also for a single shot.</summary>
public abstract class CameraFilter : Component
{
    internal abstract void Apply(FilterPass pass);
}

/// <summary>Makes the picture soft.</summary>
public sealed class BlurFilter : CameraFilter
{
    /// <summary>In hundredths of the picture's height.</summary>
    public float Radius = 2;

    internal override void Apply(FilterPass pass) => pass.Blur(Radius / 100);
}

/// <summary>Takes the colour out of the picture.</summary>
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

/// <summary>Shows the picture through a material, and so in its colour.</summary>
public sealed class PostProcessCameraEffect : CameraFilter
{
    /// <summary>None leaves the picture as it is.</summary>
    public Material? material;

    internal override void Apply(FilterPass pass)
    {
        if (material is not null) pass.Recolor(0, material.Color);
    }
}
