using System.Runtime.CompilerServices;

namespace Rollendra.Game.Core;

/// <summary>A list of options and the selected ones. Two objects are only equal if they share the same selectedOptions array.</summary>
public class Options(IEnumerable<string>? options, IEnumerable<string>? selectedOptions, bool allowOff, bool allowMultiple) : ICopyable
{
    public string[] options = options?.ToArray() ?? [];
    public string[] selectedOptions = selectedOptions?.ToArray() ?? [];

    /// <summary>Whether the selection may be empty.</summary>
    public bool allowOff = allowOff;

    public bool allowMultiple = allowMultiple;

    public bool HasOption(string? top) => Array.IndexOf(selectedOptions, top) >= 0;

    public object Copy() => new Options(options, selectedOptions, allowOff, allowMultiple);

    public static bool operator ==(Options? a, Options? b) => ReferenceEquals(a, b) || (a is not null && a.Equals((object?)b));

    public static bool operator !=(Options? a, Options? b) => !(a == b);

    public override bool Equals(object? other) =>
        ReferenceEquals(this, other) || (other?.GetType() == GetType() && Equals((Options)other));

    public override int GetHashCode() => RuntimeHelpers.GetHashCode(selectedOptions);

    protected bool Equals(Options other) => selectedOptions == other.selectedOptions;
}
