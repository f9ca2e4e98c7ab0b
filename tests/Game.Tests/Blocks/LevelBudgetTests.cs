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
    private const string Bystander = """ "Name": "Bystander", "GUID": "0000000b", "ID": "Block" """;

    private static string Showcase => Path.Combine(AppContext.BaseDirectory, "Levels", "Showcase");

    private static LevelBudget Budget => LevelBudget.Current;

    private static string Group(string node, int count) =>
        $$"""{ "IsGroup": true, "Block": { "Children": [{{string.Join(", ", Enumerable.Repeat(node, count))}}] } }""";

    private static string Placed(string id) => $$"""{ "Item": { "Name": "More", "ID": "{{id}}", "Group": true } }""";

    private static void LeaveObjects(int count) =>
        Budget.Reserve(new SceneObject(), BudgetKind.Objects, Budget.Left(BudgetKind.Objects) - count);

    [Fact]
    public void A_share_is_replaced_by_the_next_and_ends_with_its_owner()
    {
        LoggedErrors.Expect("too large");
        using var level = new TestLevel();
        Budget.Logger = level.Log;
        var limit = LevelBudget.Limit(BudgetKind.Lights);
        var first = new SceneObject("First");
        var second = new SceneObject("Second");

        Assert.True(Budget.TryReserve(first.Transform, BudgetKind.Lights, limit));
        Assert.True(Budget.TryReserve(first.Transform, BudgetKind.Lights, limit - 1));
        foreach (var amount in new[] { 2, -1, 1e38, double.NaN }) Assert.False(Budget.TryReserve(second, BudgetKind.Lights, amount));
        Assert.Contains("[Second]", Assert.Single(level.Messages));

        EngineObject.DestroyNow(first);
        Assert.True(Budget.TryReserve(second, BudgetKind.Lights, limit));
        Budget.GiveBack(second, BudgetKind.Lights);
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
        EngineObject.DestroyNow(kept);
        Assert.Equal(LevelBudget.Limit(BudgetKind.Pixels), Budget.Left(BudgetKind.Pixels));
    }

    [Fact]
    public void In_the_editor_a_level_takes_the_same_however_many_were_open_before()
    {
        using var editor = new EditorRun(Path.Combine(Showcase, "Lamps"));
        var catalogue = Context.Instance.LevelManager;
        var textured = catalogue.CreateLevel(catalogue.MiscCampaign).Level;
        Level[] levels = [textured, .. new[] { "Models", "Lamps" }.Select(
            name => catalogue.GetCampaignLevel(catalogue.GetCampaign("Copy"), name)!.Level!)];

        var first = levels.SelectMany(Take).ToList();
        Assert.Equal(first, levels.SelectMany(Take));
        Assert.All(new[] { BudgetKind.Pixels, BudgetKind.Lights }, kind => Assert.Contains(first, taken => taken.Kind == kind));

        catalogue.Reload();
        Assert.Equal(first, levels.SelectMany(Take));

        Take(textured);
        catalogue.RenameLevel(catalogue.Find(textured)!.Value.Level, "Renamed", refresh: true);
        levels[0] = catalogue.GetCampaignLevel(catalogue.MiscCampaign, "Renamed")!.Level!;
        Assert.Equal(first, levels.SelectMany(Take));

        List<(BudgetKind Kind, long Amount)> Take(Level level)
        {
            editor.Builder.Load(level, LevelBlockSource.RootId);
            editor.Host.Step(0.5f);
            return [.. Enum.GetValues<BudgetKind>().Select(kind => (kind, LevelBudget.Limit(kind) - Budget.Left(kind)))
                .Where(taken => taken.Item2 > 0)];
        }
    }

    [Fact]
    public void A_level_in_the_place_of_a_deleted_one_has_all_the_room()
    {
        using var editor = new EditorRun();
        var catalogue = Context.Instance.LevelManager;
        var (deleted, limit) = (editor.Builder.Level!, Budget.Left(BudgetKind.Pixels));
        Budget.Reserve(new Mesh(), BudgetKind.Pixels, 1000);

        editor.Builder.Delete();
        var next = catalogue.CreateLevel(catalogue.MiscCampaign).Level;
        Assert.Equal(deleted.Path, next.Path);
        editor.Builder.Load(next, LevelBlockSource.RootId);
        Assert.Equal(limit, Budget.Left(BudgetKind.Pixels));
    }

    [Theory]
    [InlineData("SlideBlock", "slideblock_0_segments", "20,20", "400,200", BudgetKind.Triangles)]
    [InlineData("Tube", "tube_0_segments", "8", "200", BudgetKind.Triangles)]
    [InlineData("Cloth", "cloth_0_segments", "9,9", "50,50", BudgetKind.SimulatedPoints)]
    public void What_keeps_its_size_after_a_refusal_keeps_its_share(string id, string key, string size, string tooMuch, BudgetKind kind)
    {
        LoggedErrors.Expect("too large");
        using var editor = new EditorRun();
        var block = editor.Place(id);
        Set(size);
        var had = Budget.Left(kind);
        var rest = new SceneObject();
        Budget.Reserve(rest, kind, had);

        Set(tooMuch);
        Assert.Equal(0, Budget.Left(kind));
        EngineObject.DestroyNow(rest);
        Set(tooMuch);
        Assert.InRange(Budget.Left(kind), 0, had - 1);
        Set(size);
        Assert.Equal(had, Budget.Left(kind));

        void Set(string text)
        {
            var fragment = block.GetComponents<BlockFragment>().First(part => part.ListAttributes().ContainsKey(key));
            var attribute = fragment.ListAttributes()[key];
            attribute.Value = fragment.Load(attribute, text, attribute.Value);
        }
    }

    [Fact]
    public void A_grid_that_is_refused_leaves_the_room_to_others()
    {
        LoggedErrors.Expect("too large");
        using var level = new TestLevel();
        var bumper = TemplateRegistry.Create("Static/RoundBumper");
        var grid = new SceneObject("Grid").AddComponent<GridZone>();
        var limit = Budget.Left(BudgetKind.Objects);
        grid.Pattern = [bumper];

        foreach (var (size, laid) in new[] { (40, 0), (2, 4), (0, 0) })
        {
            grid.Size = new(size, size);
            grid.Build();
            Assert.Equal((laid, laid > 0), (grid.Transform.ChildCount, Budget.Left(BudgetKind.Objects) < limit));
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
            var edited = record.Clone();
            edited.GetProperty("_MainTex")!.Value = LevelMaterialTexture.Default with { Path = name };
            materials.TakeOver(record, edited);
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
        foreach (var name in new[] { "a.glb", "b.glb" })
            File.Copy(Path.Combine(Showcase, "Models", "sign.glb"), Path.Combine(editor.Builder.Level!.Path!, name));
        var limit = Budget.Left(BudgetKind.Pixels);
        path.Value = "a.glb";
        var size = limit - Budget.Left(BudgetKind.Pixels);
        Budget.Reserve(new Texture2D(1, 1), BudgetKind.Pixels, limit - size);

        foreach (var name in new[] { "b.glb", "a.glb", "b.glb" }) path.Value = name;
        Assert.Equal(0, Budget.Left(BudgetKind.Pixels));
        var second = EditorRun.Attribute(editor.Place("Model"), "model_0_path");
        Assert.Throws<InvalidDataException>(() => second.Value = "a.glb");
        path.Value = "";
        second.Value = "a.glb";

        // The model of a card fits into the budget as soon as the block with the other model is deleted.
        editor.Builder.CreateBlock();
        var card = editor.Builder.PrefabProvider.AllPrefabIds.Single(id => id.StartsWith("Model") && id != "Model");
        second.Value = "b.glb";
        editor.Builder.DeletePrefab();
        editor.Place(card);

        // Taking the card's picture for the palette doesn't use up any of the budget either.
        editor.Builder.DeletePrefab();
        SceneManager.Find<ScreenshotPrefab>()!.SnapScreenshot(card, 64, 64, renderBounds: true, hideEditorGraphics: true);
        Assert.Equal(size, Budget.Left(BudgetKind.Pixels));
    }

    [Fact]
    public void Songs_of_the_last_scene_leave_their_room_to_others_but_none_is_let_go_within_a_scene()
    {
        LoggedErrors.Expect("too large");
        using var level = new TestLevel("Showcase/Lamps");
        var files = new CachedStorage(level.Resources.Storage);
        File.Copy(Path.Combine(level.Resources.Path, "chime.ogg"), Path.Combine(level.Resources.Path, "gong.ogg"));
        SceneManager.Register("Next", static () => { });
        Assert.True(IsHeard("chime.ogg"));
        Budget.Reserve(new Texture2D(1, 1), BudgetKind.Samples, Budget.Left(BudgetKind.Samples));

        foreach (var (song, other) in new[] { ("gong.ogg", "chime.ogg"), ("gong.ogg", "chime.ogg"), ("chime.ogg", "gong.ogg") })
        {
            SceneManager.Load("Next");
            level.Host.Step();
            Assert.Equal((true, false, true), (IsHeard(song), IsHeard(other), IsHeard(song)));
        }

        SceneManager.Load("Next");
        level.Host.Step();
        Assert.True(IsHeard("gong.ogg"));
        LevelMemory.Open(level.Level);
        Assert.True(IsHeard("chime.ogg"));

        bool IsHeard(string song)
        {
            var reading = files.ReadAudioClip(level.Resources.ToAbsolutePath(song));
            level.Host.StepUntil(() => reading.IsCompleted, 5);
            return reading is { IsCompletedSuccessfully: true, Result.IsAlive: true };
        }
    }

    [Fact]
    public void A_material_shows_all_pictures_that_it_gets_at_once_while_others_take_half_the_room()
    {
        using var editor = new EditorRun();
        var materials = editor.Builder.ResourceManager.MaterialProvider;
        var picture = new Texture2D(2048, 2048).ToPng();
        foreach (var name in "abcdef") File.WriteAllBytes(Path.Combine(editor.Builder.Level!.Path!, name + ".png"), picture);
        foreach (var name in "abcd") Show(name, "_MainTex");

        var record = Show('e', "_MainTex", "_BumpMap");
        Assert.All(["_MainTex", "_BumpMap"], key => Assert.Equal(2048, materials.MaterialsMap[record].GetTexture(key)?.Width));

        LevelMaterial Show(char first, params string[] keys)
        {
            var record = LevelMaterial.CreateStandard();
            record.Name = first.ToString();
            materials.Add(record);
            var edited = record.Clone();
            foreach (var (i, key) in keys.Index())
                edited.GetProperty(key)!.Value = LevelMaterialTexture.Default with { Path = (char)(first + i) + ".png" };
            materials.TakeOver(record, edited);
            return record;
        }
    }

    [Fact]
    public void Empty_nodes_count_and_no_group_crowds_out_the_blocks_after_it()
    {
        LoggedErrors.Expect("too large");
        using var level = new TestLevel().WithBlocks(""" "ID": "Outer", "Group": true """, Bystander)
            .With("blocks/Outer/block.json", Group(Placed("Middle"), 100))
            .With("blocks/Middle/block.json", Group(Placed("Inner"), 100))
            .With("blocks/Inner/block.json", Group("{}", 2000));

        var root = level.Build();

        Assert.InRange(root.GetComponentsInChildren<BlockContext>().Count, 30_000, LevelBudget.Limit(BudgetKind.Objects));
        Assert.Single(level.Messages, message => message!.Contains("[Inner]"));
        Assert.NotNull(level.Find("0000000b"));
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 3)]
    public void Blocks_beyond_the_budget_are_left_out_except_where_they_would_be_saved(bool forEditor, int built)
    {
        LoggedErrors.Allow("too large");
        using var level = new TestLevel().WithBlocks(Bystander, """ "ID": "Block" """, """ "ID": "Block" """);
        LeaveObjects(2);

        for (var rebuilds = 0; rebuilds < 3; rebuilds++)
        {
            var root = level.Build(forEditor);
            Assert.Equal(built, root.Transform.ChildCount);
            EngineObject.DestroyNow(root);
        }

        Assert.Equal(2, Budget.Left(BudgetKind.Objects));
    }
}
