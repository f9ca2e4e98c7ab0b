/*
 * Lays out one category of templates at a time on a plain floor, as still blocks. Build sets up
 * the scene and adds the component; Start and the Space key both go through ShowPage, which clears
 * the old blocks and fills a grid with new ones from Place. The list of placed blocks also gives
 * the next free grid cell and the next template to inspect.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using static Rollendra.Tools.Galleries.SceneParts;

namespace Rollendra.Tools.Galleries;

/// <summary>
/// The templates of one category of the palette, as the level editor shows them when they are placed. Space turns to the next
/// category, Tab inspects the next template.
/// </summary>
public sealed class TemplateGallery : Component
{
    private const int Columns = 4;
    private const float Gap = 6;

    private readonly List<SceneObject> placed = [];
    private int page;

    public static void Build()
    {
        Atmosphere.UseBackground(Palette.Blue.Background);
        Atmosphere.Fog = false;
        Light.MakeSun();
        Box(new(-40, -2, -40), new(40, -0.01f, 40), Palette.Blue.FloorAlt);
        Camera(new Vector3(14, 22, -14), Vector3.Zero).BackgroundColor = Palette.Blue.Background;
        new SceneObject("Templates").AddComponent<TemplateGallery>();
    }

    protected override void Start() => ShowPage();

    protected override void Update()
    {
        // A block that is not in the list, such as one from an earlier page, has index -1, so the
        // step of one lands on the first template.
        if (Keyboard.WentDown(KeyCode.Tab)) Inspection.Shown = placed[(placed.IndexOf(Inspection.Shown!) + 1) % placed.Count];
        if (!Keyboard.WentDown(KeyCode.Space)) return;
        page++;
        ShowPage();
    }

    private void ShowPage()
    {
        foreach (var block in placed) DestroyNow(block);
        placed.Clear();
        // Groups keep the order in which their first member appears, so sorting first ranks a
        // category by its highest priority.
        var categories = LevelDeserializer.Prefabs.Values.OrderByDescending(template => template.Block.Priority)
            .GroupBy(template => template.Block.Category).ToList();
        var shown = categories[page % categories.Count].ToList();
        var rows = (shown.Count + Columns - 1) / Columns;
        foreach (var template in shown)
        {
            var (row, column) = Math.DivRem(placed.Count, Columns);
            // The grid is centred on the origin: five templates make two rows, with columns at -9,
            // -3, 3 and 9 and rows at 3 and -3 before the turn.
            var cell = new Vector3(column - (Columns - 1) / 2f, 0, (rows - 1) / 2f - row) * Gap;
            placed.Add(Place(template, Quaternion.Euler(0, -45, 0) * cell));
        }
    }

    private static SceneObject Place(Prefab template, Vector3 place)
    {
        var block = TemplateRegistry.Create(template.Path);
        block.Transform.Position = place;
        foreach (var fragment in block.GetComponents<BlockFragment>()) fragment.OnBuild(isBuilder: true);
        LevelDeserializer.LoadWithDynamic(block, [], BlockFragment.DynamicComopnents, new ScopeLogger());
        // Runs after the building steps, so that parts they have added are switched off as well.
        foreach (var part in block.GetComponentsInChildren<Component>())
            if (part is not (Renderer or Light or IBuilderOnly or Engine.Scene.Transform)) part.Enabled = false;
        return block;
    }
}
