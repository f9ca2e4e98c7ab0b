namespace Rollendra.Game.Scripting;

/// <summary>The folder and script that the script editor opens. The name has no file extension.</summary>
public sealed record GraphEditorContext(string DirectoryPath, string? ScriptName);
