using Newtonsoft.Json;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using SkiaSharp;

namespace Rollendra.Game.Shell;

/// <summary>Work for other processor cores while the window opens, so that the first level needn't wait for it.</summary>
internal static class HeadStart
{
    /// <summary>What a first race uses, in the order in which it is needed. The editors and the workshop can wait.</summary>
    internal static readonly string[] Namespaces =
    [
        "Engine.Scene", "Engine.Maths", "Engine.Ui", "Engine.Tweens", "Engine.Input", "Engine.Audio", "Game.Core", "Game.Data",
        "Game.Input", "Game.Ui", "Game.Dialogs", "Game.Blocks", "Game.Shell", "Game.Templates", "Game.Procedural", "Engine.Graphics",
        "Engine.Physics", "Engine.Physics.Solver", "Game.Race", "Game.Objects",
    ];

    public static void Begin()
    {
        // The first SKPaint takes long, because it looks through all fonts of the system.
        CompileAhead.Rehearse(static () => new SKPaint().Dispose());

        // Reading or writing the first JSON record of each type takes a hundred times as long as the next one.
        CompileAhead.Rehearse(ReadRecords);
        CompileAhead.Rehearse(WriteRecords);
        CompileAhead.Methods(TypesOfARace);
    }

    /// <summary>Reads a stored record of each type and forgets it again, so that the first real one doesn't take long.</summary>
    internal static void ReadRecords()
    {
        var campaigns = Context.GetInternalStorage("Campaigns");
        var campaignFolder = BootstrapGame.FirstCampaign;
        var campaign = campaigns.Read<Campaign>($"{campaignFolder}/campaign.json")!;
        var levelFolder = $"{campaignFolder}/{campaign.Chapters[0].Levels[0].Name}";
        campaigns.Read<BlockGroup>($"{levelFolder}/block.json");
        campaigns.Read<Level>($"{levelFolder}/level.json");
        campaigns.Read<LevelMaterial>(campaigns.Files($"{levelFolder}/materials")[0]);
    }

    /// <summary>Turns a record of each type into JSON and forgets it again, so that the first real one doesn't take long.</summary>
    internal static void WriteRecords()
    {
        // The preferences are stored as a dictionary.
        JsonConvert.SerializeObject(new Dictionary<string, string> { [""] = "" });

        // Doesn't write a whole settings object: that would ask for the keyboard, which belongs to the main thread.
        ValueFieldsResolver.Instance.ResolveContract(typeof(AppSetttings));
        object[] records = [new GameProgress(), Player.Defaults, new InputDevice(), new VideoSettings(), new BuilderSettings()];
        var json = JsonConvert.SerializeObject(records, JsonProfiles.Plain());

        // The player's progress is stored encrypted.
        AESGCM.SimpleEncryptWithPassword(json, password: Guid.NewGuid().ToString());
    }

    /// <summary>The types whose methods a first race calls, in the order in which they should be compiled.</summary>
    internal static IEnumerable<Type> TypesOfARace()
    {
        var engineTypes = typeof(GameApp).Assembly.GetTypes();
        var gameTypes = typeof(HeadStart).Assembly.GetTypes();
        var physicsLibraryTypes = typeof(Jitter2.World).Assembly.GetTypes();
        var byNamespace = engineTypes.Concat(gameTypes).ToLookup(type => type.Namespace);
        return Namespaces.SelectMany(name => byNamespace["Rollendra." + name]).Concat(physicsLibraryTypes);
    }
}
