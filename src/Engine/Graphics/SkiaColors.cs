using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Graphics;

public static class SkiaColors
{
    /// <param name="alpha">Scales the colour's own opacity.</param>
    public static SKColorF ToSkia(this Color color, float alpha = 1) => new(color.r, color.g, color.b, color.a * alpha);
}
