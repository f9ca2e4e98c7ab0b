/*
 * Checks the delegate helpers: Memoize, which wraps a function so that a result is computed once,
 * and the extensions that call or inspect a delegate that may be null. The tests count or record
 * the calls inside their own lambdas, so a repeated call shows up as a wrong number or an extra
 * list entry.
 */
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class DelegateTests
{
    [Fact]
    public void Results_are_cached_but_failures_only_without_an_argument()
    {
        var calls = 0;
        var number = DelegateExtensions.Memoize(() => ++calls);
        // Both calls return 1, because the second is answered without running the increment again.
        Assert.Equal((1, 1), (number(), number()));

        // After a failure, this returns the default.
        var failing = DelegateExtensions.Memoize<int>(() => throw new FormatException());
        Assert.Throws<FormatException>(() => failing());
        Assert.Equal(0, failing());

        var arguments = new List<string>();
        var length = DelegateExtensions.Memoize((string text) =>
        {
            arguments.Add(text);
            return text == "" ? throw new FormatException() : text.Length;
        });
        Assert.Equal((1, 2, 1), (length("a"), length("bb"), length("a")));
        // The function runs both times, which is why the list below ends with two empty texts:
        // with an argument, a failure isn't remembered.
        for (var i = 0; i < 2; i++) Assert.Throws<FormatException>(() => length(""));
        Assert.Equal(["a", "bb", "", ""], arguments);
    }

    [Fact]
    public void Null_callbacks_do_nothing_and_a_single_static_handler_counts_as_none()
    {
        Assert.Equal(0, ((Func<string, int>?)null).SafeInvoke("x"));
        ((Action<int, int>?)null).SafeInvoke(1, 2);

        // Events may begin with a static placeholder.
        Action placeholder = GC.Collect;
        // This delegate has a target, the list, while GC.Collect is static and has none.
        Action instanceHandler = new List<int>().Clear;
        var handlers = placeholder;
        Assert.True(handlers.IsEmpty() && ((Action?)null).IsEmpty());
        handlers += instanceHandler;
        Assert.True(handlers.HasHandler(placeholder) && !handlers.IsEmpty());
        handlers -= placeholder;
        Assert.False(handlers!.HasHandler(placeholder) || handlers.IsEmpty());
    }
}
