using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>A box of cells in a <see cref="LightVolume"/>. The end of each range is inclusive.</summary>
internal readonly record struct CellBox(int X0, int Y0, int Z0, int X1, int Y1, int Z1)
{
    /// <summary>How much wider a shadow gets with each cell of distance: a bit more than <see cref="RayFans.Towards"/> fans out.</summary>
    private const float SunSpread = 0.08f;

    /// <summary>In cells. Rays start at different points of a cell, so a shadow is always a little wider than the box.</summary>
    private const float ShadowMargin = 2;

    public static CellBox Empty => new(int.MaxValue, int.MaxValue, int.MaxValue, int.MinValue, int.MinValue, int.MinValue);

    /// <summary>Returns the smallest box that contains this one and the given cells of a row along x.</summary>
    public CellBox With(int firstX, int lastX, int y, int z) =>
        new(Math.Min(X0, firstX), Math.Min(Y0, y), Math.Min(Z0, z), Math.Max(X1, lastX), Math.Max(Y1, y), Math.Max(Z1, z));

    /// <summary>Whether a change in the box can affect the light in a cell, because the box is near or may cast a shadow on it.</summary>
    /// <param name="reach">In cells. Up to this distance, the box counts as near.</param>
    public bool Affects(int x, int y, int z, int reach, Vector3 towardsSun)
    {
        var isEmpty = X1 < X0;
        if (isEmpty) return false;
        var isNear = x >= X0 - reach && x <= X1 + reach && y >= Y0 - reach && y <= Y1 + reach && z >= Z0 - reach && z <= Z1 + reach;
        if (isNear) return true;
        if (y > Y1) return false;

        // The distances at which a ray from the cell to the sun reaches the bottom and the top of the box.
        var toBottom = Math.Max(Y0 - y, 0) / towardsSun.Y;
        var toTop = (Y1 + 1 - y) / towardsSun.Y;
        var spread = ShadowMargin + toTop * SunSpread;
        return Overlaps(x + toBottom * towardsSun.X, x + toTop * towardsSun.X, X0 - spread, X1 + spread)
            && Overlaps(z + toBottom * towardsSun.Z, z + toTop * towardsSun.Z, Z0 - spread, Z1 + spread);
    }

    private static bool Overlaps(float a, float b, float from, float to) => MathF.Max(a, b) >= from && MathF.Min(a, b) <= to;
}
