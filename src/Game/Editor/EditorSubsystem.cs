namespace Rollendra.Game.Editor;

/// <summary>The scene of the level editor.</summary>
public static class EditorSubsystem
{
    public static void Register()
    {
    }
}
