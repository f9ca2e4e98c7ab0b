using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Shell;

namespace Rollendra.Game.Tests.Limits;

/// <summary>Something that can be put into a level, with all its attributes.</summary>
/// <param name="Id">The template's ID, or null for a level effect.</param>
/// <param name="AddingAttribute">The attribute that adds the fragment to a block, as "KEY=VALUE". Otherwise empty.</param>
internal sealed record Subject(string Name, string? Id, List<Subject.Setting> Settings, string[] AddingAttribute)
{
    public sealed record Setting(string Key, IBlockAttribute Attribute, object? Value, string? Text);

    /// <summary>Every template, added fragment and level effect. Runs a game to find them, so no other game may be running.</summary>
    public static List<Subject> All()
    {
        using var data = new TemporaryFolder();
        using var run = new GameRun(data.Path);
        var subjects = LevelDeserializer.Prefabs
            .Select(prefab => new Subject(prefab.Key, prefab.Key, Read(TemplateRegistry.Create(prefab.Value.Path)), [])).ToList();
        foreach (var (name, add) in BlockFragment.DynamicComopnents)
        {
            var settings = Added(TemplateRegistry.Create("Static/Block"), add);

            // Any attribute of the fragment adds it.
            string[] addingAttribute = [.. settings.Take(1).Select(first => $"{first.Key}={first.Text}")];
            subjects.Add(new Subject(name, Id: "Block", settings, addingAttribute));
        }

        foreach (var (name, add) in LevelEffectsEditor.Effectsatt)
            subjects.Add(new Subject(name, null, Added(new SceneObject(), add), []));
        return subjects;
    }

    private static List<Setting> Added(SceneObject block, Func<SceneObject, Component> add)
    {
        var before = Read(block).Select(setting => setting.Key).ToList();
        add(block);
        return [.. Read(block).ExceptBy(before, setting => setting.Key)];
    }

    private static List<Setting> Read(SceneObject block)
    {
        var settings = new List<Setting>();
        foreach (var fragment in block.GetComponents<BlockFragment>())
        {
            var texts = new Dictionary<string, string>();
            fragment.Save(texts);
            settings.AddRange(fragment.ListAttributes()
                .Select(pair => new Setting(pair.Key, pair.Value, pair.Value.Value, texts.GetValueOrDefault(pair.Key))));
        }

        return [.. settings.DistinctBy(setting => setting.Key)];
    }
}
