namespace Rollendra.Engine.App;

/// <summary>An entry in the list of file types of a file dialog.</summary>
/// <param name="Extensions">Without dots, with semicolons between them; "*" for all files.</param>
public sealed record FileKind(string Name, string Extensions);
