namespace Rollendra.Engine.App;

/// <summary>How the window opens and when it closes by itself.</summary>
public sealed record AppOptions
{
    public string Title { get; init; } = "Rollendra";
    public int Width { get; init; } = 1280;
    public int Height { get; init; } = 720;

    /// <summary>Ends the program after this many seconds. For tests and pictures.</summary>
    public float? Seconds { get; init; }

    /// <summary>Saves what was last on the screen as a PNG.</summary>
    public string? PictureFile { get; init; }
}
