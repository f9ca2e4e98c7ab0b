namespace Rollendra.Game.Core;

/// <summary>Collects the messages of an error for the player.</summary>
public static class ExceptionExtensions
{
    /// <summary>The messages of the error and of all its inner exceptions.</summary>
    public static IEnumerable<string> GetAllMessages(this Exception? exception)
    {
        for (; exception != null; exception = exception.InnerException) yield return exception.Message;
    }
}
