/*
 * Checks that opening, waiting and saving leave a level as it was. One test does this with the
 * level folders found on disk, the other with a level built from the available templates. The
 * first compares the JSON of the files through AssertKeepsValues, which accepts additions but no
 * losses. The second watches the positions of colliders and then clicks each placed block, because
 * a block that can't be selected can't be edited.
 */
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
    /// <summary>
    /// Every folder with a level.json counts as one case, so a level added there is tested without
    /// a change here. The paths are relative to the program's folder, and the test joins them with
    /// it again.
    /// </summary>
    public static TheoryData<string> Levels =>
    [
        .. new[] { Path.Combine(Application.AssetsFolder, "Campaigns"), Path.Combine(AppContext.BaseDirectory, "Levels", "Showcase") }
            .SelectMany(folder => Directory.GetFiles(folder, "level.json", SearchOption.AllDirectories))
            .Select(file => Path.GetRelativePath(AppContext.BaseDirectory, Path.GetDirectoryName(file)!)),
    ];

    /// <summary>
    /// The first save may add values, so it is compared with the original in one direction only.
    /// The second save, after a reload, must give exactly the same text, so nothing may be added or
    /// changed again.
    /// </summary>
    [Theory]
    [MemberData(nameof(Levels))]
    public void Opening_and_saving_keeps_every_value(string folder)
    {
        // The editor opens a copy of the campaign, but only the game's own campaign is allowed to give skins as prizes.
        const string refusedPrize = "[secretpath_0_id";
        LoggedErrors.Allow(refusedPrize);
        using var editor = new EditorRun(Path.Combine(AppContext.BaseDirectory, folder));
        // Has to be read before the first save, which overwrites this file.
        var original = JObject.Parse(File.ReadAllText(editor.BlockFile));
        editor.Host.Step(2);
        Assert.False(editor.Builder.isUnsaveChanged());

        editor.Builder.SaveCurrentSection();
        var saved = File.ReadAllText(editor.BlockFile);
        AssertKeepsValues(JObject.Parse(saved)["Children"], original["Children"]!);

        editor.Builder.Reload();
        editor.Builder.SaveCurrentSection();
        Assert.Equal(saved, File.ReadAllText(editor.BlockFile));
        Assert.All(editor.Builder.Logger.Logs, log => Assert.Contains(refusedPrize, log.Message));
    }

    [Fact]
    public void Every_template_stands_still_and_can_be_clicked_after_reopening()
    {
        using var editor = new EditorRun();
        editor.Builder.SelectedPrefab.Value = null;
        // The keys are copied and sorted first, so the order is the same in each run. The blocks
        // stand at x = 200, 300, 400 and so on, away from each other, so that none hides another
        // from a click.
        var placed = editor.Builder.PrefabProvider.AvailablePrefabCards.Select(card => card.Key).Order().ToList().Select((id, i) =>
        {
            editor.Builder.SelectedPrefab.Value = null;
            var block = editor.Place(id, id);
            block.Transform.Position = new Vector3(200 + 100 * i, 0, 0);
            return block;
        }).ToList();

        // One more block gets all behaviours that an author can add. As always in the editor, they can't move it.
        editor.Builder.SelectedPrefab.Value = null;
        var root = editor.Place("Block", "Everything");
        foreach (var add in BlockFragment.DynamicComopnents.Values) add(root);
        EditorBehaviour.Freeze(root);
        editor.SaveAndReopen();

        // Measured after the level was reopened and before time passes, so any later movement
        // shows as a difference.
        var positions = ColliderPositions();
        editor.Host.Step(3);
        Assert.Equal(positions, ColliderPositions());
        Assert.False(editor.Builder.isUnsaveChanged());
        Assert.Empty(editor.Builder.Logger.Logs.Select(log => log.Message));
        // Reopening creates new objects, so the blocks are looked up again by name. Containers are
        // exempt from the click.
        Assert.All(placed.Select(block => editor.Find(block.Name)), block => Assert.True(Block.IsContainer(block) || CanBeClicked(block)));

        // Looks at the colliders and not at the blocks, so a moving part inside a resting block is
        // noticed too.
        List<Vector3> ColliderPositions() =>
            [.. editor.Builder.GetComponentsInChildren<Engine.Physics.Collider>().Select(collider => collider.Transform.Position)];

        // The selection is cleared first, since a block that was still selected would count as
        // clicked.
        bool CanBeClicked(SceneObject block)
        {
            var tools = editor.Builder.tools;
            tools.Clear();
            tools.Camera.Focus(block);
            var box = ObjectBox.Measure(block) ?? default;

            // Tries 5 * 5 * 5 points in the box, almost up to its faces.
            for (var i = 0; i < 125 && tools.Selected != block; i++)
            {
                // Each coordinate runs over -2 to 2, and the division keeps it within about 0.976
                // of the half size. For i = 0 this is a corner, and for i = 62 the centre, since
                // 62 % 5, 62 / 5 % 5 and 62 / 25 are all 2.
                var share = new Vector3(i % 5 - 2, i / 5 % 5 - 2, i / 25 - 2) / 2.05f;
                editor.Click(block.Transform.TransformPoint(box.center + Vector3.Scale(box.extents, share)));
            }

            return tools.Selected == block;
        }
    }

    /// <summary>The new file may have additional values that the old one had left out, because they are the template's.</summary>
    private static void AssertKeepsValues(JToken? newToken, JToken oldToken)
    {
        // A missing value is accepted only for an empty object or array. These have nothing to
        // descend into, so the missing token is never used below.
        Assert.True(newToken is not null || oldToken is JContainer { Count: 0 }, $"{oldToken.Path} is gone.");
        // Only the old members are visited: {"a":1} may become {"a":1,"b":2}, but not {"b":2}.
        // Arrays are compared by position, so a changed order fails, while items added at the end
        // pass.
        if (oldToken is JObject members)
            foreach (var member in members.Properties()) AssertKeepsValues(newToken![member.Name], member.Value);
        else if (oldToken is JArray items)
            Assert.All(items.Index(), item => AssertKeepsValues(newToken!.ElementAtOrDefault(item.Index), item.Item));
        else
            Assert.True(JToken.DeepEquals(newToken, oldToken), $"{oldToken.Path}: {oldToken} became {newToken}");
    }
}
