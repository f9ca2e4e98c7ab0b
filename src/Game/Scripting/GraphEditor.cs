namespace Rollendra.Game.Scripting;

/// <summary>The script that the editor opens: a folder, and a name without ending.</summary>
public sealed record GraphEditorContext(string DirectoryPath, string? ScriptName);

/// <summary>The scene in which scripts are edited.</summary>
public sealed class GraphEditor : Component
{
    /// <summary>What was asked for last.</summary>
    public static GraphEditorContext? GraphEditorContext;
}
