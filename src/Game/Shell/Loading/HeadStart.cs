using Newtonsoft.Json;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using SkiaSharp;

namespace Rollendra.Game.Shell;

/// <summary>Warms up slow code on other threads while the window opens, so that the first level loads faster.</summary>
internal static class HeadStart
{
    /// <summary>The namespaces that are needed for the first race, in the order in which they are needed.</summary>
    internal static readonly string[] Namespaces =
    [
        "Engine.Scene", "Engine.Maths", "Engine.Ui", "Engine.Tweens", "Engine.Input", "Engine.Audio", "Game.Core", "Game.Data",
        "Game.Input", "Game.Ui", "Game.Dialogs", "Game.Blocks", "Game.Shell", "Game.Templates", "Game.Procedural", "Engine.Graphics",
        "Engine.Physics", "Engine.Physics.Solver", "Game.Race", "Game.Objects",
    ];

    public static void Begin()
    {
        // Creating the first SKPaint is slow, because Skia then searches all fonts of the system.
        CompileAhead.WarmUpInBackground(static () => new SKPaint().Dispose());

        // The first time that a type is read from or written to JSON takes a hundred times as long as later ones.
        CompileAhead.WarmUpInBackground(WarmUpJsonReading);
        CompileAhead.WarmUpInBackground(WarmUpJsonWriting);
        CompileAhead.CompileMethods(TypesNeededInRace);
    }

    /// <summary>Warms up the JSON reader: reads one file of each type, and discards the results.</summary>
    internal static void WarmUpJsonReading()
    {
        var campaigns = Context.GetInternalStorage("Campaigns");
        var campaignFolder = BootstrapGame.FirstCampaign;
        var campaign = campaigns.Read<Campaign>($"{campaignFolder}/campaign.json")!;
        var levelFolder = $"{campaignFolder}/{campaign.Chapters[0].Levels[0].Name}";
        campaigns.Read<BlockGroup>($"{levelFolder}/block.json");
        campaigns.Read<Level>($"{levelFolder}/level.json");
        campaigns.Read<LevelMaterial>(campaigns.Files($"{levelFolder}/materials")[0]);
    }

    /// <summary>Warms up the JSON writer: converts one object of each type to JSON, and discards the results.</summary>
    internal static void WarmUpJsonWriting()
    {
        // The preferences are stored as a dictionary.
        JsonConvert.SerializeObject(new Dictionary<string, string> { [""] = "" });

        // Don't convert a settings object: creating one accesses the keyboard, which only the main thread may do.
        ValueFieldsResolver.Instance.ResolveContract(typeof(AppSetttings));
        object[] records = [new GameProgress(), Player.Defaults, new InputDevice(), new VideoSettings(), new BuilderSettings()];
        var json = JsonConvert.SerializeObject(records, JsonProfiles.Plain());

        // Progress is stored encrypted, so warm up the encryption, too.
        AESGCM.SimpleEncryptWithPassword(json, password: Guid.NewGuid().ToString());
    }

    /// <summary>Returns the types whose methods are called in the first race, in the order in which they should be compiled.</summary>
    internal static IEnumerable<Type> TypesNeededInRace()
    {
        var engineTypes = typeof(GameApp).Assembly.GetTypes();
        var gameTypes = typeof(HeadStart).Assembly.GetTypes();
        var physicsLibraryTypes = typeof(Jitter2.World).Assembly.GetTypes();
        var byNamespace = engineTypes.Concat(gameTypes).ToLookup(type => type.Namespace);
        return Namespaces.SelectMany(name => byNamespace["Rollendra." + name]).Concat(physicsLibraryTypes);
    }
}
