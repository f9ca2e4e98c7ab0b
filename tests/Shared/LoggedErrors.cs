using System.Reflection;
using Rollendra.Engine.App;
using Xunit;
using Xunit.v3;

[assembly: Rollendra.LoggedErrors]

namespace Rollendra;

/// <summary>
/// Fails a test if an unexpected error is logged. Such errors would go unnoticed otherwise, because the engine logs what a component
/// throws and goes on.
/// </summary>
[AttributeUsage(AttributeTargets.Assembly)]
public sealed class LoggedErrors : BeforeAfterTestAttribute
{
    private static readonly List<string> logged = [];
    private static readonly List<string> expected = [];
    private static readonly List<string> allowed = [];
    private static bool awaitsCause;

    static LoggedErrors() => EngineLog.Written += static (level, text, error) =>
    {
        if (level != LogLevel.Error) return;
        lock (logged)
        {
            // A report is followed by the exception that caused it; the two are one error.
            var isCause = error != null && awaitsCause && !text.StartsWith('[');
            if (isCause) logged[^1] += $"{text}\n{error!.StackTrace}";
            else logged.Add($"{text}\n{error?.StackTrace}");
            awaitsCause = error == null;
        }
    };

    /// <summary>An error with these words must be logged in this test, once or more often.</summary>
    public static void Expect(string words) => expected.Add(words);

    /// <summary>Errors with these words may be logged in this test; without words, any may.</summary>
    public static void Allow(string words = "") => allowed.Add(words);

    public override void After(MethodInfo methodUnderTest, IXunitTest test)
    {
        string[] errors;
        lock (logged)
        {
            errors = [.. logged];
            logged.Clear();
            awaitsCause = false;
        }

        var missing = expected.Where(words => !errors.Any(error => error.Contains(words))).ToList();
        var surprises = errors.Where(error => !expected.Concat(allowed).Any(error.Contains)).Distinct().ToList();
        expected.Clear();
        allowed.Clear();
        if (surprises.Count > 0) Assert.Fail("Logged, and not expected: " + string.Join("\n", surprises.Take(3)));
        if (missing.Count > 0) Assert.Fail("Expected, and not logged: " + string.Join(", ", missing));
    }
}
