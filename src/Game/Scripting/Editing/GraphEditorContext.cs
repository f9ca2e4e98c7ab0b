namespace Rollendra.Game.Scripting;

/// <summary>The script that the editor opens: a folder, and a name without ending.</summary>
public sealed record GraphEditorContext(string DirectoryPath, string? ScriptName);
