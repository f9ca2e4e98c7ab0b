namespace Rollendra.Engine.App;

/// <summary>A line in the list of file kinds of a dialog.</summary>
/// <param name="Extensions">Without dots, with semicolons between them; "*" for all files.</param>
public sealed record FileKind(string Name, string Extensions);
