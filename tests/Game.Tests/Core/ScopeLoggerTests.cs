/*
 * Checks which logs a scope of ScopeLogger returns, also when scopes are nested, and that Capture
 * does the same for an asynchronous action. Errors that are logged on purpose are announced to
 * LoggedErrors first.
 */
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class ScopeLoggerTests
{
    [Fact]
    public void A_scope_returns_what_was_logged_since_it_began()
    {
        LoggedErrors.Expect("before");
        // This error is expected by the message of its exception, not by the text `1` logged with
        // it.
        LoggedErrors.Expect("why");
        LoggedErrors.Expect("2");
        var logger = new ScopeLogger();
        var heard = new List<string?>();
        logger.OnLog += log => heard.Add(log.Message);
        logger.LogError("before");

        var outer = logger.BeginScope();
        logger.LogError(new InvalidOperationException("why"), "1");
        var inner = logger.BeginScope();

        // Finish can be called again later.
        Assert.Empty(inner.Finish());
        logger.LogError("2");
        Assert.Equal(["2"], inner.Finish().Select(log => log.Message));
        // The outer scope also contains what was logged during the inner one, but not `before`.
        Assert.Equal([("1", "why"), ("2", null)], outer.Finish().Select(log => (log.Message, log.Exception)));
        Assert.All(logger.Logs, log => Assert.Equal(Log.SeverityType.Error, log.Severity));
        Assert.Equal(["before", "1", "2"], heard);
    }

    [Fact]
    public async Task Capture_returns_the_errors_of_an_action()
    {
        LoggedErrors.Expect("x");
        var logger = new ScopeLogger();
        var logs = await logger.Capture(async () =>
        {
            // Makes the action finish later, so Capture has to await it before it collects the
            // logs.
            await Task.Yield();
            logger.LogError("x");
        });

        Assert.Equal("x", Assert.Single(logs).Message);
        // An exception from the action reaches the caller and isn't turned into a log.
        await Assert.ThrowsAsync<InvalidOperationException>(() => logger.Capture(() => throw new InvalidOperationException()));
    }
}
