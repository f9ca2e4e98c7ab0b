namespace Rollendra.Engine.App;

/// <summary>Thrown if the program can't start. The message is shown to the user.</summary>
public sealed class StartException(string message) : Exception(message);
