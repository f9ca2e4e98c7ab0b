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

    internal static void ReadRecords()
    {
        var campaigns = Context.GetInternalStorage("Campaigns");
        var campaign = BootstrapGame.FirstCampaign;
        var level = $"{campaign}/{campaigns.Read<Campaign>($"{campaign}/campaign.json")!.Chapters[0].Levels[0].Name}";
        campaigns.Read<BlockGroup>($"{level}/block.json");
        campaigns.Read<Level>($"{level}/level.json");
        campaigns.Read<LevelMaterial>(campaigns.Files($"{level}/materials")[0]);
    }

    internal static void WriteRecords()
    {
        JsonConvert.SerializeObject(new Dictionary<string, string> { [""] = "" });

        // Doesn't write a whole settings object: that would ask for the keyboard, which belongs to the main thread.
        ValueFieldsResolver.Instance.ResolveContract(typeof(AppSetttings));
        object[] parts = [new GameProgress(), Player.Defaults, new InputDevice(), new VideoSettings(), new BuilderSettings()];
        AESGCM.SimpleEncryptWithPassword(JsonConvert.SerializeObject(parts, JsonProfiles.Plain()), Guid.NewGuid().ToString());
    }

    internal static IEnumerable<Type> TypesOfARace()
    {
        var types = typeof(GameApp).Assembly.GetTypes().Concat(typeof(HeadStart).Assembly.GetTypes()).ToLookup(type => type.Namespace);
        return Namespaces.SelectMany(name => types["Rollendra." + name]).Concat(typeof(Jitter2.World).Assembly.GetTypes());
    }
}
