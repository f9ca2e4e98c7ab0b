using System.Globalization;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>The switches with which the program can be started; for development and for pictures.</summary>
public sealed record StartOptions
{
    /// <summary>Those without a value.</summary>
    private static readonly Dictionary<string, Func<StartOptions, StartOptions>> flags = new()
    {
        ["--builder"] = static options => options with { Scene = Scenes.BuilderScene.Name },
        ["--console"] = static options => options with { Console = true },
    };

    private static readonly (string Name, Func<StartOptions, string, StartOptions> Apply)[] switches =
    [
        ("--level", static (options, value) => value.Split('/') is [{ Length: > 0 }, { Length: > 0 }]
            ? options with { Level = value } : throw new StartException("--level wants \"CAMPAIGN/LEVEL\".")),
        ("--replay", static (options, value) => options with { Replay = value }),
        ("--scene", static (options, value) => options with { Scene = value }),
        ("--players", static (options, value) => int.TryParse(value, out var count) && count is >= 1 and <= 4
            ? options with { Players = count } : throw new StartException("--players wants a number from 1 to 4.")),
        ("--camera", static (options, value) => value == "shared"
            ? options with { SharedCamera = true } : throw new StartException("--camera knows only \"shared\".")),
        ("--skin", static (options, value) => options with { Skin = value }),
        ("--seconds", static (options, value) => float.TryParse(value, CultureInfo.InvariantCulture, out var seconds) && seconds > 0
            ? options with { Seconds = seconds } : throw new StartException("--seconds wants a number above 0.")),
        ("--picture", static (options, value) => options with { Picture = value }),
        ("--data", static (options, value) => options with { Data = value }),
    ];

    /// <summary>Those with which the program was started.</summary>
    public static StartOptions Current { get; set; } = new();

    /// <summary>"CAMPAIGN/LEVEL", opened directly.</summary>
    public string? Level { get; init; }

    /// <summary>A replay file, shown in its level.</summary>
    public string? Replay { get; init; }

    /// <summary>A scene by its name, opened directly.</summary>
    public string? Scene { get; init; }
    public int? Players { get; init; }
    public bool SharedCamera { get; init; }
    public bool Console { get; init; }
    public string? Skin { get; init; }
    public float? Seconds { get; init; }
    public string? Picture { get; init; }
    public string? Data { get; init; }

    /// <summary>The run has settings of its own, which must not end up in the user's files.</summary>
    public bool ChangesSettings => Players != null || SharedCamera || Skin != null;

    public void ApplyTo(AppSetttings settings)
    {
        if (Players is { } count)
        {
            settings.RaceSettings = [.. Player.Defaults.Take(count).Select(player => player.Slot)];
            settings.ArenaSettings = [.. settings.ArenaSettings.Concat(Enumerable.Repeat(ActorType.CPU, count)).Take(count)];
        }

        // Who names a level wants it to begin.
        if (Level != null) settings.ShowInputHelp = false;
        if (SharedCamera) settings.CameraMode = CameraManager.Mode.Shared;
        if (Skin is { } skin) settings.Skins = settings.Skins.Keys.ToDictionary(slot => slot, _ => skin.ToLowerInvariant());
    }

    /// <summary>Throws a start exception with a sentence for the user.</summary>
    public static StartOptions Read(string[] arguments)
    {
        var options = arguments.Where(flags.ContainsKey).Aggregate(new StartOptions(), (before, flag) => flags[flag](before));
        arguments = Array.FindAll(arguments, argument => !flags.ContainsKey(argument));
        for (var i = 0; i < arguments.Length; i += 2)
        {
            var known = Array.Find(switches, known => known.Name == arguments[i]);
            if (known.Name == null)
                throw new StartException(
                    $"Unknown switch {arguments[i]}. Known are {string.Join(", ", switches.Select(known => known.Name).Concat(flags.Keys))}.");
            if (i + 1 == arguments.Length) throw new StartException($"{arguments[i]} wants a value.");
            options = known.Apply(options, arguments[i + 1]);
        }

        return options;
    }
}
