namespace Rollendra.Game.Race;

/// <summary>Remembers the current level and the open menu pages when the scene changes. Nothing is saved to disk.</summary>
public static class LevelSession
{
    static LevelSession() => Application.Ended += Forget;

    public static LevelSettings Settings { get; private set; } = new();

    /// <summary>Path of the open menu page, in the format of <see cref="Shell.LevelChooser.PathOf"/>.</summary>
    public static string? MenuPath { get; set; }

    /// <summary>Resets everything to the state at program start.</summary>
    public static void Forget()
    {
        Settings = new LevelSettings();
        MenuPath = null;
    }
}
