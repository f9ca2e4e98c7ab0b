using Rollendra.Game.Tests.Limits;

namespace Rollendra.Bench;

/// <summary>Something that a stranger could send.</summary>
/// <param name="Write">Fills a data folder, and gives the switches with which the program opens it.</param>
/// <param name="IsHonest">Nothing of it may be left out.</param>
/// <param name="IsDelivered">The program itself unpacks or installs it, so the writing counts as a frame.</param>
internal sealed record HostileCase(string Name, Func<string, string[]> Write, bool IsHonest = false, bool IsDelivered = false)
{
    /// <summary>What the player does once the level runs.</summary>
    public Action<Visitor>? Visit { get; init; }

    /// <summary>Plays it all by itself instead, and says what went wrong.</summary>
    public Func<string?>? Search { get; init; }

    public static HostileCase Of(string name, Func<HostileLevel> make) => new(name, data =>
    {
        make().WriteTo(data);
        return ["--level", HostileLevel.Name];
    });

    public static HostileCase Random(string name, Func<string?> search) => new(name, _ => []) { Search = search };
}
