namespace Rollendra.Game.Race;

/// <summary>The level and the menu pages that are open. They are remembered across scenes until the program ends.</summary>
public static class LevelSession
{
    static LevelSession() => Application.Ended += Forget;

    public static LevelSettings Settings { get; private set; } = new();

    /// <summary>The open menu pages, as <see cref="Shell.LevelChooser.PathOf"/> joins them.</summary>
    public static string? MenuPath { get; set; }

    /// <summary>Resets everything, as if nothing had been played or chosen yet.</summary>
    public static void Forget()
    {
        Settings = new LevelSettings();
        MenuPath = null;
    }
}
