/*
 * Reads the text as a number, compares it with `limit` in the way that `type` selects, and words
 * the refusal to match that comparison.
 */
using System.Globalization;

namespace Rollendra.Game.Ui;

/// <summary>Compares the typed number with a limit.</summary>
public sealed class RangeValidator : Validator
{
    public enum Type { LessThan, GreaterThan, LessThanOrEqualTo, GreaterThanOrEqualTo, EqualTo }

    public float limit;
    public Type type;

    public override ValidationResult Validate(string text)
    {
        if (TypedNumber.Read(text) is not { } number) return new ValidationResult(Valid: false, "Not a number");
        var (valid, demand) = type switch
        {
            Type.LessThan => (number < limit, "less than"),
            Type.GreaterThan => (number > limit, "more than"),
            Type.LessThanOrEqualTo => (number <= limit, "at most"),
            Type.GreaterThanOrEqualTo => (number >= limit, "at least"),
            _ => (number == limit, "exactly"),
        };
        // The message is filled in even if the number passes, so callers must check `Valid` first.
        // For GreaterThanOrEqualTo and 0.5 it is "Must be at least 0.5".
        return new ValidationResult(valid, $"Must be {demand} {limit.ToString(CultureInfo.InvariantCulture)}");
    }
}
