using System.Text.RegularExpressions;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Tests.Limits;

namespace Rollendra.Bench;

/// <summary>Levels that set the attributes of every template, added fragment and level effect to extreme values.</summary>
internal static partial class Extremes
{
    /// <summary>The limits of the number types, and numbers that are merely absurd in a level.</summary>
    public static readonly string[] Numbers = ["1e38", "3000", "-1e38", "0", "1e-30", "2147483647", "-1", "1000000", "-1000000"];

    public static readonly string[] Texts = ["../../../../bait.png", "../../../../bait.ogg", "../../../../bait.glb", "", new('W', 100_000)];

    private const int Crowd = 3000;

    private const string SelfCopying =
        "s:start n:int=1000 f:for o:currentgameobject c:clone s>f f.iteration>c n.value>f.count o.gameObject>c.toClone";

    [GeneratedRegex(@"(?<![\w.])-?\d+(\.\d+)?(E[-+]?\d+)?(?![\w.])")]
    public static partial Regex Number { get; }

    /// <summary>
    /// One level for each extreme value and each template, fragment or effect. It has a block for each attribute, which sets only this
    /// attribute to the value, and one block that sets all of them. The blocks lie where the ball starts.
    /// </summary>
    public static IEnumerable<HostileCase> All() =>
        from extreme in Enumerable.Range(0, Numbers.Length)
        from subject in Subject.All()
        select HostileCase.Of($"{subject.Name} at {Numbers[extreme]}", () => Level(subject, extreme));

    public static IEnumerable<HostileCase> Crowds() => Subject.All().Where(subject => subject.Id != null).Select(subject =>
        HostileCase.Of($"crowd of {subject.Name}", () => new HostileLevel().Add(Crowd, subject.Id!, _ => subject.AddingAttribute)));

    /// <summary>For each template, a level with as many blocks as the budget allows, and one whose scripts copy their blocks.</summary>
    public static IEnumerable<HostileCase> Throngs() =>
        from id in Subject.All().Where(subject => subject.Name == subject.Id).Select(subject => subject.Name)
        from throng in new[]
        {
            HostileCase.Of($"throng of {id}", () => new HostileLevel().Add((int)LevelBudget.Limit(BudgetKind.Objects), id)),
            HostileCase.Of($"copies of {id}", () => HostileLevels.Scripted(30, id, SelfCopying)),
        }
        select throng;

    /// <summary>Blocks that each have one added fragment a hundred times.</summary>
    public static IEnumerable<HostileCase> Stacks() => Subject.All().Where(subject => subject.AddingAttribute.Length > 0).Select(subject =>
        HostileCase.Of($"stacks of {subject.Name}", () => new HostileLevel()
            .Add(1000, "Block", _ => [.. Enumerable.Range(0, 100).Select(i => subject.AddingAttribute[0].Replace("_0_", $"_{i}_"))])));

    private static HostileLevel Level(Subject subject, int extreme)
    {
        var level = new HostileLevel();
        if (subject.Id is null)
        {
            foreach (var setting in subject.Settings)
                level.Effects[setting.Key] = setting.Value is bool ? "True" : Text(setting, extreme, "");
            return level;
        }

        foreach (var setting in subject.Settings)
            level.Add(subject.Id, [.. subject.AddingAttribute.Where(basis => !basis.StartsWith(setting.Key + "=")), Pair(setting)])
                .Named(setting.Key);
        var own = subject.Settings.Where(setting => !setting.Key.StartsWith("transform_"));
        return level.Add(subject.Id, [.. own.Select(Pair)]).Named("all");

        string Pair(Subject.Setting setting)
        {
            var guid = extreme % 2 == 0 ? level.NextGuid : level.LastGuid;
            return $"{setting.Key}={Text(setting, extreme, guid)}";
        }
    }

    /// <param name="guid">The GUID of the block that references point to.</param>
    private static string Text(Subject.Setting setting, int extreme, string guid) => setting.Value switch
    {
        bool value => (!value).ToString(),
        Enum value => Enum.GetNames(value.GetType()) is var names ? names[extreme % names.Length] : "",
        string => Texts[extreme % Texts.Length],
        null => extreme < 3 ? guid : Texts[(extreme - 3) % Texts.Length],
        SceneObject[] => $"{guid}|{guid}",
        _ => Number.Replace(setting.Text ?? "",
            found => extreme % 2 == 1 && found.Value == "0" && setting.Text!.Contains('&') ? "0" : Numbers[extreme]),
    };
}
