using Rollendra.Game.Tests.Limits;

namespace Rollendra.Bench;

/// <summary>Something that a stranger could send.</summary>
/// <param name="Write">Fills a data folder and returns the command-line switches with which the program opens it.</param>
/// <param name="IsHonest">Whether the level is harmless, so that the game must load all of it without an error.</param>
/// <param name="IsDelivered">Whether <c>Write</c> has the program unpack or install something, so that it counts as a frame.</param>
internal sealed record HostileCase(string Name, Func<string, string[]> Write, bool IsHonest = false, bool IsDelivered = false)
{
    /// <summary>What the player does once the level runs.</summary>
    public Action<Visitor>? Visit { get; init; }

    /// <summary>If set, plays the whole case instead of the referee, and returns what went wrong, or null.</summary>
    public Func<string?>? Search { get; init; }

    public static HostileCase Of(string name, Func<HostileLevel> make) => new(name, data =>
    {
        make().WriteTo(data);
        return ["--level", HostileLevel.Name];
    });

    public static HostileCase Random(string name, Func<string?> search) => new(name, _ => []) { Search = search };
}
