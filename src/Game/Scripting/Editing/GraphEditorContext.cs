namespace Rollendra.Game.Scripting;

/// <summary>The script that the editor opens: a folder, and a file name without extension.</summary>
public sealed record GraphEditorContext(string DirectoryPath, string? ScriptName);
