namespace Rollendra.Game.Procedural;

/// <summary>Limits step counts to a range in which a mesh can be built, since levels may contain any number.</summary>
internal static class Steps
{
    private const int MostAlong = 5_000;
    private const int MostAcross = 250;
    private const int MostCells = 100_000;
    private const int MostRays = 200;
    private const int MostThreads = 60;

    public static int LimitAlong(int count) => Math.Clamp(count, 1, MostAlong);
    public static int LimitAcross(int count) => Math.Clamp(count, 1, MostAcross);

    public static int LimitBands(int count) => Math.Clamp(count, 0, MostAcross);

    /// <summary>Limits both counts. They may be fractions: the mesh then ends a little before the end of its path.</summary>
    public static Vector2 Limit(Vector2 segments)
    {
        var across = Limit(segments.y, MostAcross);
        var mostAlong = Math.Min(MostAlong, MostCells / (int)across);
        return new Vector2(Limit(segments.x, mostAlong), across);
    }

    /// <summary>For grids that cast a ray from every point.</summary>
    public static Vector2 LimitRays(Vector2 cells) => new(Limit(cells.x, MostRays), Limit(cells.y, MostRays));

    /// <summary>For cloth, where every point is simulated in every physics step.</summary>
    public static Vector2 LimitThreads(Vector2 cells) => new(Limit(cells.x, MostThreads), Limit(cells.y, MostThreads));

    /// <summary>At least 1, even if the count isn't a number.</summary>
    private static float Limit(float count, int most) => count >= 1 ? MathF.Min(count, most) : 1;
}
