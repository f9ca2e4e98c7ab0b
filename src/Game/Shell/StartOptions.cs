using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>The command-line options. They are meant for development and for taking screenshots.</summary>
public sealed record StartOptions
{
    private static readonly Switch[] switches =
    [
        new("--level", "CAMPAIGN/LEVEL", "opens a level directly", static (options, value) =>
            value.Split('/') is [{ Length: > 0 }, { Length: > 0 }]
                ? options with { Level = value } : throw new StartException("--level wants \"CAMPAIGN/LEVEL\".")),
        new("--replay", "FILE", "shows a replay in its level", static (options, value) => options with { Replay = value }),
        new("--builder", null, "opens the level editor; add --level to edit a level of your own",
            static (options, _) => options with { Scene = LevelLoader.BuilderScene }),
        new("--scene", "NAME", "opens a scene directly, such as Menu", static (options, value) => options with { Scene = value }),
        new("--console", null, "gives the developer console", static (options, _) => options with { Console = true }),
        new("--players", "N", "lets 1 to 4 play", static (options, value) => int.TryParse(value, out var count) && count is >= 1 and <= 4
            ? options with { Players = count } : throw new StartException("--players wants a number from 1 to 4.")),
        new("--camera", "shared", "shows all players in one view", static (options, value) => value == "shared"
            ? options with { SharedCamera = true } : throw new StartException("--camera knows only \"shared\".")),
        new("--skin", "NAME", "gives all balls that skin", static (options, value) => options with { Skin = value }),
        new("--seconds", "N", "ends the program after N seconds", static (options, value) =>
            TypedNumber.Read(value) is { } seconds and > 0
                ? options with { Seconds = seconds } : throw new StartException("--seconds wants a number above 0.")),
        new("--picture", "FILE", "saves what was last on the screen as a PNG", static (options, value) => options with { Picture = value }),
        new("--data", "FOLDER", "keeps settings, saves and levels there", static (options, value) => options with { Data = value }),
        new("--help", null, "lists these switches", static (options, _) => options with { Help = true }),
    ];

    /// <param name="ValueName">Name of the switch's value in the usage text. Null if the switch has no value.</param>
    /// <param name="Apply">Returns a copy of the options that includes the switch with the given value.</param>
    private sealed record Switch(string Name, string? ValueName, string Meaning, Func<StartOptions, string, StartOptions> Apply);

    /// <summary>The help text: all switches, one per line.</summary>
    public static string Usage =>
        string.Join('\n', switches.Select(option => $"{option.Name + " " + option.ValueName,-24}{option.Meaning}"));

    /// <summary>The options with which the program was started.</summary>
    public static StartOptions Current { get; set; } = new();

    /// <summary>The level to open, as "CAMPAIGN/LEVEL".</summary>
    public string? Level { get; init; }

    /// <summary>Whether levels start without asking the players for their input devices. Set by --level.</summary>
    public bool SkipsInputChoice { get; init; }

    /// <summary>Path of the replay file to play.</summary>
    public string? Replay { get; init; }

    /// <summary>Name of the scene to open.</summary>
    public string? Scene { get; init; }
    public int? Players { get; init; }
    public bool SharedCamera { get; init; }
    public bool Console { get; init; }
    public string? Skin { get; init; }
    public float? Seconds { get; init; }
    public string? Picture { get; init; }
    public string? Data { get; init; }
    public bool Help { get; init; }

    /// <summary>Whether options override some of the user's settings. The settings must not be saved then.</summary>
    public bool ChangesSettings => Players != null || SharedCamera || Skin != null;

    /// <summary>Overrides the settings with those from the command line.</summary>
    public void ApplyTo(AppSetttings settings)
    {
        if (Players is { } count)
        {
            // RaceSettings holds the slots of the players who take part in races.
            settings.RaceSettings = [.. Player.Defaults.Take(count).Select(player => player.Slot)];

            // ArenaSettings holds a type for each player in arenas: human or CPU. Additional players are CPU players.
            var withAddedPlayers = settings.ArenaSettings.Concat(Enumerable.Repeat(ActorType.CPU, count));
            settings.ArenaSettings = [.. withAddedPlayers.Take(count)];
        }

        if (SharedCamera) settings.CameraMode = CameraManager.Mode.Shared;
        if (Skin is { } skin) settings.Skins = settings.Skins.Keys.ToDictionary(slot => slot, _ => skin.ToLowerInvariant());
    }

    /// <summary>Parses the command line. Throws a StartException with a message for the user if it has an error.</summary>
    public static StartOptions Read(string[] arguments)
    {
        var options = new StartOptions();
        for (var i = 0; i < arguments.Length; i++)
        {
            var option = Array.Find(switches, candidate => candidate.Name == arguments[i])
                ?? throw new StartException($"Unknown switch {arguments[i]}. These are known:\n{Usage}");
            var value = "";
            if (option.ValueName != null)
            {
                i++;
                if (i == arguments.Length) throw new StartException($"{option.Name} wants a value.");
                value = arguments[i];
            }

            options = option.Apply(options, value);
        }

        return options;
    }
}
