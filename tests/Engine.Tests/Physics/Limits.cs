using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text;
using Xunit;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>
/// Collects a test's measured values and their limits. They are only checked at the end, so that a failure shows all of them.
/// </summary>
internal sealed class Limits
{
    private readonly StringBuilder lines = new();
    private bool over;

    public void AtMost(double value, double limit, string what) => Add(value <= limit, value, "<=", limit, what);

    public void AtLeast(double value, double limit, string what) => Add(value >= limit, value, ">=", limit, what);

    public void Holds(bool holds, string what, [CallerArgumentExpression(nameof(holds))] string condition = "")
    {
        over |= !holds;
        lines.AppendLine($"{(holds ? "ok  " : "OVER")}  {what}: {condition}");
    }

    public void Check() => Assert.False(over, "\n" + lines);

    private void Add(bool holds, double value, string sign, double limit, string what)
    {
        over |= !holds;
        lines.AppendLine(CultureInfo.InvariantCulture, $"{(holds ? "ok  " : "OVER")}  {value,10:0.####} {sign} {limit:0.####}  {what}");
    }
}
