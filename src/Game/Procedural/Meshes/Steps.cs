namespace Rollendra.Game.Procedural;

/// <summary>Limits step counts to a range in which a mesh can be built, since levels may contain any number.</summary>
internal static class Steps
{
    private const int MostAlong = 5_000;
    private const int MostAcross = 250;
    private const int MostCells = 100_000;
    private const int MostRays = 200;
    private const int MostThreads = 60;

    public static int Along(int count) => Math.Clamp(count, 1, MostAlong);
    public static int Across(int count) => Math.Clamp(count, 1, MostAcross);

    public static int Bands(int count) => Math.Clamp(count, 0, MostAcross);

    /// <summary>Limits both counts. They may be fractions: the mesh then ends a little before the end of its path.</summary>
    public static Vector2 Of(Vector2 segments)
    {
        var across = Of(segments.y, MostAcross);
        return new Vector2(Of(segments.x, Math.Min(MostAlong, MostCells / (int)across)), across);
    }

    /// <summary>For grids that cast a ray from every point.</summary>
    public static Vector2 Rays(Vector2 cells) => new(Of(cells.x, MostRays), Of(cells.y, MostRays));

    /// <summary>For cloth, where every point is simulated in every physics step.</summary>
    public static Vector2 Threads(Vector2 cells) => new(Of(cells.x, MostThreads), Of(cells.y, MostThreads));

    private static float Of(float count, int most) => count >= 1 ? MathF.Min(count, most) : 1;
}
