namespace Rollendra.Engine.App;

/// <summary>The program can't start as things are; the message is one plain sentence for the user.</summary>
public sealed class StartException(string message) : Exception(message);
