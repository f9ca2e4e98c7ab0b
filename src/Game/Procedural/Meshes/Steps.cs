namespace Rollendra.Game.Procedural;

/// <summary>Limits step counts to a range in which a mesh can be built, since levels may contain any number.</summary>
internal static class Steps
{
    private const int MaxStepsAlong = 5_000;
    private const int MaxStepsAcross = 250;
    private const int MaxCells = 100_000;
    private const int MaxRays = 200;
    private const int MaxClothCells = 60;

    public static int LimitAlong(int count) => Math.Clamp(count, 1, MaxStepsAlong);
    public static int LimitAcross(int count) => Math.Clamp(count, 1, MaxStepsAcross);

    public static int LimitBands(int count) => Math.Clamp(count, 0, MaxStepsAcross);

    /// <summary>Limits both counts. They may be fractions: the mesh then ends a little before the end of its path.</summary>
    public static Vector2 Limit(Vector2 segments)
    {
        var across = Limit(segments.y, MaxStepsAcross);
        var maxAlong = Math.Min(MaxStepsAlong, MaxCells / (int)across);
        return new Vector2(Limit(segments.x, maxAlong), across);
    }

    /// <summary>For grids that cast a ray from every point.</summary>
    public static Vector2 LimitRays(Vector2 cells) => new(Limit(cells.x, MaxRays), Limit(cells.y, MaxRays));

    /// <summary>For cloth, where every point is simulated in every physics step.</summary>
    public static Vector2 LimitClothCells(Vector2 cells) => new(Limit(cells.x, MaxClothCells), Limit(cells.y, MaxClothCells));

    /// <summary>At least 1, even if the count isn't a number.</summary>
    private static float Limit(float count, int most) => count >= 1 ? MathF.Min(count, most) : 1;
}
