using Rollendra.Engine.App;
using Vector2 = System.Numerics.Vector2;

namespace Rollendra.Engine.Graphics;

/// <summary>The soft shadow of the whole track on the sheet below it. Each texel has a value from 0 (no shadow) to 1.</summary>
internal sealed class TrackShadow(int texels)
{
    /// <summary>In tested texels. Needed because objects above each other test the same texels again and again.</summary>
    private readonly Allowance budget = new(100_000_000);
    private float[] darkness = new float[texels * texels];

    /// <summary>Darkens the texels in a triangle, unless the budget is used up. The corners are in texels.</summary>
    public void AddTriangle(Vector2 a, Vector2 b, Vector2 c)
    {
        var area = Cross(b - a, c - a);
        if (MathF.Abs(area) < 1e-6f) return;
        var low = Vector2.Min(a, Vector2.Min(b, c));
        var high = Vector2.Max(a, Vector2.Max(b, c));
        var x0 = Math.Max((int)low.X, 0);
        var x1 = Math.Min((int)high.X, texels - 1);
        var y0 = Math.Max((int)low.Y, 0);
        var y1 = Math.Min((int)high.Y, texels - 1);
        var width = Math.Max(x1 - x0 + 1L, 0);
        var height = Math.Max(y1 - y0 + 1L, 0);
        if (!budget.Spend(width * height)) return;
        for (var y = y0; y <= y1; y++)
            for (var x = x0; x <= x1; x++)
            {
                var point = new Vector2(x + 0.5f, y + 0.5f);
                var u = Cross(point - a, c - a) / area;
                var v = Cross(b - a, point - a) / area;
                var isInside = u >= 0 && v >= 0 && u + v <= 1;
                if (isInside) darkness[y * texels + x] = 1;
            }
    }

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;

    /// <summary>Approximates a Gaussian blur with three box blurs in each direction.</summary>
    public void Blur(int radius)
    {
        for (var pass = 0; pass < 3; pass++)
        {
            BlurLines(radius, texelStep: 1, lineStep: texels);
            BlurLines(radius, texelStep: texels, lineStep: 1);
        }
    }

    /// <summary>Blurs all rows, or all columns.</summary>
    /// <param name="texelStep">The distance in the array between neighbouring texels of a line.</param>
    /// <param name="lineStep">The distance in the array between neighbouring lines.</param>
    private void BlurLines(int radius, int texelStep, int lineStep)
    {
        var blurred = new float[darkness.Length];
        Parallel.For(0, texels, line =>
        {
            var start = line * lineStep;
            for (var i = 0; i < texels; i++)
            {
                var sum = 0f;
                for (var k = -radius; k <= radius; k++) sum += darkness[start + Math.Clamp(i + k, 0, texels - 1) * texelStep];
                blurred[start + i * texelStep] = sum / (2 * radius + 1);
            }
        });
        darkness = blurred;
    }

    /// <summary>Returns the value at a point, interpolated between the four nearest texels.</summary>
    public float At(float x, float y)
    {
        // Stay just below the last texel, because the one after (x, y) is read too.
        x = Math.Clamp(x - 0.5f, 0, texels - 1.001f);
        y = Math.Clamp(y - 0.5f, 0, texels - 1.001f);
        var (i, k) = ((int)x, (int)y);
        var (dx, dy) = (x - i, y - k);
        var index = k * texels + i;
        return (darkness[index] * (1 - dx) + darkness[index + 1] * dx) * (1 - dy)
            + (darkness[index + texels] * (1 - dx) + darkness[index + texels + 1] * dx) * dy;
    }
}
