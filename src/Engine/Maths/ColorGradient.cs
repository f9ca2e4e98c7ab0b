namespace Rollendra.Engine.Maths;

/// <summary>A colour that turns evenly into another.</summary>
public readonly record struct ColorGradient(Color Start, Color End)
{
    public Color At(float fraction) => Color.Lerp(Start, End, fraction);
}
