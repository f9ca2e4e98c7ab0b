using Newtonsoft.Json.Linq;
using Rollendra.Engine.App;
using Rollendra.Engine.Editing;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

/// <summary>The editor itself changes nothing, whatever a level is made of.</summary>
public sealed class UntouchedLevelTests
{
    public static TheoryData<string> Levels =>
    [
        .. new[] { Path.Combine(Application.AssetsFolder, "Campaigns"), Path.Combine(AppContext.BaseDirectory, "Levels", "Showcase") }
            .SelectMany(folder => Directory.GetFiles(folder, "level.json", SearchOption.AllDirectories))
            .Select(file => Path.GetRelativePath(AppContext.BaseDirectory, Path.GetDirectoryName(file)!)),
    ];

    [Theory]
    [MemberData(nameof(Levels))]
    public void OpeningAndSavingKeepsEveryValue(string folder)
    {
        // The editor opens a copy of the campaign, but only the game's own campaign is allowed to give skins as prizes.
        const string noSkins = "[secretpath_0_id";
        LoggedErrors.Allow(noSkins);
        using var editor = new EditorRun(Path.Combine(AppContext.BaseDirectory, folder));
        var stored = JObject.Parse(File.ReadAllText(editor.BlockFile));
        editor.Host.Step(2);
        Assert.False(editor.Builder.isUnsaveChanged());

        editor.Builder.SaveCurrentSection();
        var first = File.ReadAllText(editor.BlockFile);
        AssertHolds(JObject.Parse(first)["Children"], stored["Children"]!);

        editor.Builder.Reload();
        editor.Builder.SaveCurrentSection();
        Assert.Equal(first, File.ReadAllText(editor.BlockFile));
        Assert.DoesNotContain(editor.Builder.Logger.Logs, log => !log.Message!.Contains(noSkins));
    }

    [Fact]
    public void EveryTemplateStandsStillCanBeClickedAndComesBackAsItWas()
    {
        using var editor = new EditorRun();
        editor.Builder.SelectedPrefab.Value = null;
        var placed = editor.Builder.PrefabProvider.AvailablePrefabCards.Select(card => card.Key).Order().ToList().Select((id, i) =>
        {
            editor.Builder.SelectedPrefab.Value = null;
            var block = editor.Place(id, id);
            block.Transform.Position = new Vector3(200 + 100 * i, 0, 0);
            return block;
        }).ToList();
        editor.Builder.SelectedPrefab.Value = null;
        var root = editor.Place("Block", "Everything");
        foreach (var add in BlockFragment.DynamicComopnents.Values) add(root);
        EditorBehaviour.Freeze(root);
        editor.SaveAndReopen();

        var positions = Places();
        editor.Host.Step(3);
        Assert.Equal(positions, Places());
        Assert.False(editor.Builder.isUnsaveChanged());
        Assert.Empty(editor.Builder.Logger.Logs.Select(log => log.Message));
        Assert.All(placed.Select(block => editor.Find(block.Name)), block => Assert.True(Block.IsContainer(block) || CanBeClicked(block)));

        List<Vector3> Places() =>
            [.. editor.Builder.GetComponentsInChildren<Engine.Physics.Collider>().Select(collider => collider.Transform.Position)];

        bool CanBeClicked(SceneObject block)
        {
            var tools = editor.Builder.tools;
            tools.Clear();
            tools.Camera.Focus(block);
            var box = ObjectBox.Measure(block) ?? default;
            for (var i = 0; i < 125 && tools.Selected != block; i++)
            {
                var share = new Vector3(i % 5 - 2, i / 5 % 5 - 2, i / 25 - 2) / 2.05f;
                editor.Click(block.Transform.TransformPoint(box.center + Vector3.Scale(box.extents, share)));
            }

            return tools.Selected == block;
        }
    }

    /// <summary>The saved block may have additional values that the level's file had left out, because they are the template's.</summary>
    private static void AssertHolds(JToken? saved, JToken stored)
    {
        Assert.True(saved is not null || stored is JContainer { Count: 0 }, $"{stored.Path} is gone.");
        if (stored is JObject members)
            foreach (var member in members.Properties()) AssertHolds(saved![member.Name], member.Value);
        else if (stored is JArray items)
            Assert.All(items.Index(), item => AssertHolds(saved!.ElementAtOrDefault(item.Index), item.Item));
        else
            Assert.True(JToken.DeepEquals(saved, stored), $"{stored.Path}: {stored} became {saved}");
    }
}
