namespace Rollendra.Game.Core;

/// <summary>What an error says to the player.</summary>
public static class ExceptionExtensions
{
    /// <summary>The error's message and those of the errors behind it.</summary>
    public static IEnumerable<string> GetAllMessages(this Exception? exception)
    {
        for (; exception != null; exception = exception.InnerException) yield return exception.Message;
    }
}
