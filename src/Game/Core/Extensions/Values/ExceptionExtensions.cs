namespace Rollendra.Game.Core;

/// <summary>Collects exception messages.</summary>
public static class ExceptionExtensions
{
    /// <summary>Enumerates the messages of the exception and of all its inner exceptions.</summary>
    public static IEnumerable<string> GetAllMessages(this Exception? exception)
    {
        for (; exception != null; exception = exception.InnerException) yield return exception.Message;
    }
}
