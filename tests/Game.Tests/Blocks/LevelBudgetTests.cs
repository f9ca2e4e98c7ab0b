/*
 * Checks how a level's limited resources, such as objects, pixels, lights and samples, are shared
 * out and given back. Amounts are reserved for an owner and a kind, and most tests compare what is
 * left before and after an action. Tests of single parts use a TestLevel, those of the author's
 * work an EditorRun, and either is created before the test touches the budget. Several tests first
 * reserve nearly everything for an unrelated owner, so that the next request fits only if an
 * earlier share was really released.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Editor;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public sealed class LevelBudgetTests
{
    /// <summary>
    /// A fixed GUID lets a test look the block up after the build and see whether it was created.
    /// </summary>
    private const string BystanderGuid = "0000000b";
    private const string Bystander = $""" "Name": "Bystander", "GUID": "{BystanderGuid}", "ID": "Block" """;

    private static string Showcase => Path.Combine(AppContext.BaseDirectory, "Levels", "Showcase");

    /// <summary>
    /// Reads the current budget on each use. Don't keep it in a variable across a change of scene
    /// or level, where a new budget may begin.
    /// </summary>
    private static LevelBudget Budget => LevelBudget.Current;

    /// <summary>
    /// Repeats the same node as children of one group. Since a node can itself place a group,
    /// nested calls multiply their counts.
    /// </summary>
    private static string Group(string node, int count) =>
        $$"""{ "IsGroup": true, "Block": { "Children": [{{string.Join(", ", Enumerable.Repeat(node, count))}}] } }""";

    private static string Placed(string id) => $$"""{ "Item": { "Name": "More", "ID": "{{id}}", "Group": true } }""";

    /// <summary>
    /// Reserves the difference, so exactly the given count stays free. At least that many objects
    /// must be left before the call. The owner isn't returned, so the test can't give this share
    /// back.
    /// </summary>
    private static void LeaveObjects(int count) =>
        Budget.Reserve(new SceneObject(), BudgetKind.Objects, Budget.Left(BudgetKind.Objects) - count);

    [Fact]
    public void A_share_of_the_budget_is_replaced_by_the_next()
    {
        LoggedErrors.Expect("too large");
        using var level = new TestLevel();
        // Sends refusals to the level's messages, which are checked below.
        Budget.Logger = level.Log;
        var limit = LevelBudget.Limit(BudgetKind.Lights);
        var first = new SceneObject("First");
        var second = new SceneObject("Second");

        Assert.True(Budget.TryReserve(first.Transform, BudgetKind.Lights, limit));
        // Both requests have the same owner and kind. If they were added up, the second would need
        // almost twice the limit and fail.
        Assert.True(Budget.TryReserve(first.Transform, BudgetKind.Lights, limit - 1));

        // Only one light is left. Refusals are reported once for each object.
        foreach (var amount in new[] { 2, -1, 1e38, double.NaN }) Assert.False(Budget.TryReserve(second, BudgetKind.Lights, amount));
        // The refused amounts are one more than is left, a negative one, one far beyond the range
        // of a long, and NaN. Four refusals of one object give a single message, which names it in
        // brackets.
        Assert.Contains("[Second]", Assert.Single(level.Messages));

        // The share was reserved for the transform, but it ends with the scene object that owns
        // it. The whole limit is then free for the second object.
        EngineObject.DestroyNow(first);
        Assert.True(Budget.TryReserve(second, BudgetKind.Lights, limit));
        Budget.Release(second, BudgetKind.Lights);
        Assert.Equal(limit, Budget.Left(BudgetKind.Lights));
    }

    [Fact]
    public void The_next_scene_has_a_fresh_budget()
    {
        using var level = new TestLevel();
        var kept = new SceneObject();
        kept.SurviveSceneChanges();
        Budget.Reserve(kept, BudgetKind.Pixels, 1000);

        SceneManager.Unload(SceneManager.Active);
        Assert.Equal(LevelBudget.Limit(BudgetKind.Pixels), Budget.Left(BudgetKind.Pixels));
        // The object outlives the scene whose budget it used. Its end must not add 1000 pixels to
        // the new budget, which would then exceed the limit.
        EngineObject.DestroyNow(kept);
        Assert.Equal(LevelBudget.Limit(BudgetKind.Pixels), Budget.Left(BudgetKind.Pixels));
    }

    [Fact]
    public void A_level_always_uses_the_same_share_of_the_budget()
    {
        // Opens the level in a copy of its campaign, which is called "Copy".
        using var editor = new EditorRun(Path.Combine(Showcase, "Lamps"));
        var catalogue = Context.Instance.LevelManager;
        var newLevel = catalogue.CreateLevel(catalogue.MiscCampaign).Level;
        Level[] levels = [newLevel, .. new[] { "Models", "Lamps" }.Select(
            name => catalogue.GetCampaignLevel(catalogue.GetCampaign("Copy"), name)!.Level!)];

        // ToList measures at once. A lazy query would run again at each comparison and compare
        // later uses with each other.
        var firstUse = levels.SelectMany(OpenAndMeasure).ToList();
        Assert.Equal(firstUse, levels.SelectMany(OpenAndMeasure));
        // Guards against an empty success: without used pixels and lights, the comparisons would
        // prove little.
        Assert.All(new[] { BudgetKind.Pixels, BudgetKind.Lights }, kind => Assert.Contains(firstUse, used => used.Kind == kind));

        catalogue.Reload();
        // The array still holds the level records obtained before the reload, and they must give
        // the same amounts.
        Assert.Equal(firstUse, levels.SelectMany(OpenAndMeasure));

        // Renaming the open level gives it a new record.
        OpenAndMeasure(newLevel);
        catalogue.RenameLevel(catalogue.Find(newLevel)!.Value.Level, "Renamed", refresh: true);
        // The array must hold the new record before the next measurement, which reads it from
        // there.
        levels[0] = catalogue.GetCampaignLevel(catalogue.MiscCampaign, "Renamed")!.Level!;
        Assert.Equal(firstUse, levels.SelectMany(OpenAndMeasure));

        // Opens the level, runs the host for a moment so that reservations made while it runs
        // count too, and returns limit minus rest for each kind. Kinds without any use are left
        // out.
        List<(BudgetKind Kind, long Amount)> OpenAndMeasure(Level level)
        {
            editor.Builder.Load(level, LevelBlockSource.RootId);
            editor.Host.Step(0.5f);
            return [.. Enum.GetValues<BudgetKind>().Select(kind => (Kind: kind, Amount: LevelBudget.Limit(kind) - Budget.Left(kind)))
                .Where(used => used.Amount > 0)];
        }
    }

    [Fact]
    public void A_level_that_replaces_a_deleted_one_has_the_whole_budget()
    {
        using var editor = new EditorRun();
        var catalogue = Context.Instance.LevelManager;
        // Taken before the reservation below, so it is the rest of a newly opened level.
        var (deleted, limit) = (editor.Builder.Level!, Budget.Left(BudgetKind.Pixels));
        Budget.Reserve(new Mesh(), BudgetKind.Pixels, 1000);

        editor.Builder.Delete();
        var next = catalogue.CreateLevel(catalogue.MiscCampaign).Level;
        // The new level gets the path of the deleted one, so the path alone can't tell them apart.
        // The 1000 pixels reserved for the mesh must not carry over.
        Assert.Equal(deleted.Path, next.Path);
        editor.Builder.Load(next, LevelBlockSource.RootId);
        Assert.Equal(limit, Budget.Left(BudgetKind.Pixels));
    }

    /// <summary>
    /// The first size fits from the start. The second fits only after the other owner has released
    /// its share.
    /// </summary>
    [Theory]
    [InlineData("SlideBlock", "slideblock_0_segments", "20,20", "400,200", BudgetKind.Triangles)]
    [InlineData("Tube", "tube_0_segments", "8", "200", BudgetKind.Triangles)]
    [InlineData("Cloth", "cloth_0_segments", "9,9", "50,50", BudgetKind.SimulatedPoints)]
    public void A_block_whose_new_size_is_refused_keeps_its_share(string id, string key, string size, string tooMuch, BudgetKind kind)
    {
        LoggedErrors.Expect("too large");
        using var editor = new EditorRun();
        var block = editor.Place(id);
        Set(size);
        var leftAtFirst = Budget.Left(kind);
        var otherOwner = new SceneObject();
        // Takes all that is left, so any growth of the block is refused.
        Budget.Reserve(otherOwner, kind, leftAtFirst);

        Set(tooMuch);
        // If the block gave up its old share before asking for the larger one, something would be
        // left here.
        Assert.Equal(0, Budget.Left(kind));
        EngineObject.DestroyNow(otherOwner); // Now there is room.
        // The same text must be tried again, not skipped as unchanged. The block then holds more
        // than at first, so less is left.
        Set(tooMuch);
        Assert.InRange(Budget.Left(kind), 0, leftAtFirst - 1);
        Set(size);
        Assert.Equal(leftAtFirst, Budget.Left(kind));

        // Takes the first fragment that lists the key, parses the text with it and writes the
        // result through the attribute, so the block reacts as it does to an edit.
        void Set(string text)
        {
            var fragment = block.GetComponents<BlockFragment>().First(part => part.ListAttributes().ContainsKey(key));
            var attribute = fragment.ListAttributes()[key];
            attribute.Value = fragment.Load(attribute, text, attribute.Value);
        }
    }

    [Fact]
    public void A_grid_that_is_too_large_uses_none_of_the_budget()
    {
        LoggedErrors.Expect("too large");
        using var level = new TestLevel();
        var bumper = TemplateRegistry.Create("Static/RoundBumper");
        var grid = new SceneObject("Grid").AddComponent<GridZone>();
        var limit = Budget.Left(BudgetKind.Objects);
        grid.Pattern = [bumper];

        // One grid goes through all sizes, so each build also has to clear the previous one. 40 *
        // 40 tiles are refused as a whole, 2 * 2 gives four, and size 0 must return their share.
        foreach (var (size, expectedTiles) in new[] { (40, 0), (2, 4), (0, 0) })
        {
            grid.Size = new(size, size);
            grid.Build();
            Assert.Equal(expectedTiles, grid.Transform.ChildCount);
            Assert.Equal(expectedTiles > 0, Budget.Left(BudgetKind.Objects) < limit);
        }
    }

    [Fact]
    public void An_author_can_try_one_large_picture_after_the_other()
    {
        using var editor = new EditorRun();
        var materials = editor.Builder.ResourceManager.MaterialProvider;
        var record = LevelMaterial.CreateUnlit();
        materials.Add(record);
        var limit = Budget.Left(BudgetKind.Pixels);
        var picture = new Texture2D(4096, 4096).ToPng();
        foreach (var name in new[] { "a.png", "b.png", "c.png", "a.png" })
        {
            File.WriteAllBytes(Path.Combine(editor.Builder.Level!.Path!, name), picture);
            // Edits a copy and hands it over. The record itself stays the key under which the
            // material is found below.
            var edited = record.Clone();
            edited.GetProperty("_MainTex")!.Value = LevelMaterialTexture.Default with { Path = name };
            materials.TakeOver(record, edited);
            // The full width shows that the picture was loaded. Each has 4096 * 4096 pixels, so
            // the share of the one before must be released along the way, also when "a.png" comes
            // back.
            Assert.Equal(4096, materials.MaterialsMap[record].MainTexture!.Width);
        }

        materials.Delete(record);
        Assert.Equal(limit, Budget.Left(BudgetKind.Pixels));
    }

    [Fact]
    public void An_author_can_try_one_model_after_the_other()
    {
        using var editor = new EditorRun();
        var path = EditorRun.Attribute(editor.Place("Model"), "model_0_path");
        // Both files have the same content, so they need the same number of pixels, but their
        // different paths make them separate models.
        foreach (var name in new[] { "a.glb", "b.glb" })
            File.Copy(Path.Combine(Showcase, "Models", "sign.glb"), Path.Combine(editor.Builder.Level!.Path!, name));
        var limit = Budget.Left(BudgetKind.Pixels);
        path.Value = "a.glb";
        // The cost of one model is measured rather than written down, so the test doesn't depend
        // on the pictures in the file.
        var size = limit - Budget.Left(BudgetKind.Pixels);

        // Leaves room for the pictures of one model.
        Budget.Reserve(new Texture2D(1, 1), BudgetKind.Pixels, limit - size);

        foreach (var name in new[] { "b.glb", "a.glb", "b.glb" }) path.Value = name;
        // Nothing is left because the block still holds exactly one model. Each change had to
        // release the old one before the new one could fit.
        Assert.Equal(0, Budget.Left(BudgetKind.Pixels));

        // A second model fits in only when the first one is gone.
        var second = EditorRun.Attribute(editor.Place("Model"), "model_0_path");
        Assert.Throws<InvalidDataException>(() => second.Value = "a.glb");
        path.Value = "";
        second.Value = "a.glb";

        // The card keeps "a.glb", which fits in as soon as the block with "b.glb" is deleted.
        editor.Builder.CreateBlock();
        // Finds the new card as the only id that starts with "Model" without being the built-in
        // block.
        var card = editor.Builder.PrefabProvider.AllPrefabIds.Single(id => id.StartsWith("Model") && id != "Model");
        second.Value = "b.glb";
        editor.Builder.DeletePrefab();
        editor.Place(card);

        // Taking the card's picture for the palette doesn't use up any of the budget either.
        editor.Builder.DeletePrefab();
        SceneManager.Find<ScreenshotPrefab>()!.SnapScreenshot(card, 64, 64, renderBounds: true, hideEditorGraphics: true);
        // With both the block and the picture's temporary copy gone, the room for one model is
        // free again.
        Assert.Equal(size, Budget.Left(BudgetKind.Pixels));
    }

    [Fact]
    public void Only_songs_of_an_earlier_scene_make_room_for_others()
    {
        LoggedErrors.Expect("too large");
        using var level = new TestLevel("Showcase/Lamps");
        var files = new CachedStorage(level.Resources.Storage);
        // A copy under another name needs the same room but counts as another song.
        File.Copy(Path.Combine(level.Resources.Path, "chime.ogg"), Path.Combine(level.Resources.Path, "gong.ogg"));
        SceneManager.Register("Next", static () => { });

        // Leaves room for one song.
        Assert.True(CanLoad("chime.ogg"));
        Budget.Reserve(new Texture2D(1, 1), BudgetKind.Samples, Budget.Left(BudgetKind.Samples));

        // The first song of each scene takes the room.
        foreach (var (first, second) in new[] { ("gong.ogg", "chime.ogg"), ("gong.ogg", "chime.ogg"), ("chime.ogg", "gong.ogg") })
        {
            // In the first round "gong.ogg" takes the room of "chime.ogg" from the scene before.
            // In the second it is already loaded, but reading it again claims it for this scene,
            // so "chime.ogg" is still refused. In the third the roles change. The last read shows
            // that a refusal doesn't drop the song in use.
            SceneManager.Load("Next");
            level.Host.Step();
            Assert.True(CanLoad(first));
            Assert.False(CanLoad(second));
            Assert.True(CanLoad(first));
        }

        SceneManager.Load("Next");
        level.Host.Step();
        Assert.True(CanLoad("gong.ogg"));
        LevelMemory.Open(level.Level); // Opens the level for the first time, which starts a new budget.
        Assert.True(CanLoad("chime.ogg"));

        // Steps the host until the read ends. A failed read and a clip that is no longer alive
        // both count as not loaded.
        bool CanLoad(string song)
        {
            var reading = files.ReadAudioClip(level.Resources.ToAbsolutePath(song));
            level.Host.StepUntil(() => reading.IsCompleted, 5);
            return reading is { IsCompletedSuccessfully: true, Result.IsAlive: true };
        }
    }

    [Fact]
    public void A_material_can_get_two_large_pictures_at_once()
    {
        using var editor = new EditorRun();
        var materials = editor.Builder.ResourceManager.MaterialProvider;
        var picture = new Texture2D(2048, 2048).ToPng();
        foreach (var name in "abcdef") File.WriteAllBytes(Path.Combine(editor.Builder.Level!.Path!, name + ".png"), picture);

        // Other materials use almost half of the budget for pictures.
        foreach (var name in "abcd") AddMaterial(name.ToString(), ("_MainTex", name + ".png"));

        var record = AddMaterial("e", ("_MainTex", "e.png"), ("_BumpMap", "f.png"));
        // A missing picture gives null and a reduced one a smaller width, so either would fail
        // here.
        Assert.All(["_MainTex", "_BumpMap"], key => Assert.Equal(2048, materials.MaterialsMap[record].GetTexture(key)?.Width));

        // Adds the material without pictures first. TakeOver then applies all of them in one step,
        // which is the case under test.
        LevelMaterial AddMaterial(string name, params (string Key, string File)[] pictures)
        {
            var record = LevelMaterial.CreateStandard();
            record.Name = name;
            materials.Add(record);
            var edited = record.Clone();
            foreach (var (key, file) in pictures) edited.GetProperty(key)!.Value = LevelMaterialTexture.Default with { Path = file };
            materials.TakeOver(record, edited);
            return record;
        }
    }

    [Fact]
    public void A_group_that_is_too_large_leaves_room_for_other_blocks()
    {
        LoggedErrors.Expect("too large");

        // 100 * 100 * 2000 nodes are far too many.
        using var level = new TestLevel().WithBlocks(""" "ID": "Outer", "Group": true """, Bystander)
            .With("blocks/Outer/block.json", Group(Placed("Middle"), 100))
            .With("blocks/Middle/block.json", Group(Placed("Inner"), 100))
            .With("blocks/Inner/block.json", Group("{}", 2000));

        var root = level.Build();

        // The budget is nearly used up.
        Assert.InRange(root.GetComponentsInChildren<BlockContext>().Count, 30_000, LevelBudget.Limit(BudgetKind.Objects));
        // Many copies of "Inner" are refused, but they are reported once. Messages about other
        // blocks are allowed.
        Assert.Single(level.Messages, message => message!.Contains("[Inner]"));
        // The bystander is listed after the huge group and must still find room.
        Assert.NotNull(level.Find(BystanderGuid));
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 3)]
    public void Only_the_editor_shows_blocks_beyond_the_budget(bool forEditor, int expectedBlocks)
    {
        LoggedErrors.Allow("too large");
        using var level = new TestLevel().WithBlocks(Bystander, """ "ID": "Block" """, """ "ID": "Block" """);

        // One of them is the level's root.
        LeaveObjects(2);

        // Each root is destroyed before the next build. If a build kept any of its share, later
        // rounds would show fewer blocks.
        for (var rebuilds = 0; rebuilds < 3; rebuilds++)
        {
            var root = level.Build(forEditor);
            Assert.Equal(expectedBlocks, root.Transform.ChildCount);
            EngineObject.DestroyNow(root);
        }

        // Blocks shown beyond the budget must not change the balance when they are destroyed,
        // neither upwards nor downwards.
        Assert.Equal(2, Budget.Left(BudgetKind.Objects));
    }
}
