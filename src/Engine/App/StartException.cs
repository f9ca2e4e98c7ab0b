namespace Rollendra.Engine.App;

/// <summary>Thrown if the program can't start as things are. The message is one plain sentence for the user.</summary>
public sealed class StartException(string message) : Exception(message);
