namespace Rollendra.Engine.App;

/// <summary>Start options of the game window.</summary>
public sealed record AppOptions
{
    public string Title { get; init; } = "Rollendra";
    public int Width { get; init; } = 1280;
    public int Height { get; init; } = 720;

    /// <summary>Quits after this many seconds. Used by tests, and to take screenshots.</summary>
    public float? Seconds { get; init; }

    /// <summary>Path of a PNG file for a screenshot of the last frame.</summary>
    public string? PictureFile { get; init; }
}
