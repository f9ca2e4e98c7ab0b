/*
 * Builds a grid of material cards from the provider of the current ResourceManager, and rebuilds
 * it after each successful change. Setting ResourceManager fills the grid, so IView.Build must
 * have created it by then. Adding and duplicating share one path that finds a free name first,
 * while editing and deleting wait for a dialog and then also update the inspector and the block
 * cards.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Shows the materials of a level or block as cards, for editing. Every change is saved immediately.</summary>
public sealed class MaterialEditor : Component, IView
{
    private const int Columns = 4;
    private static readonly Vector2 cardSize = new(200, 228);

    private GridLayout grid = null!;

    /// <summary>Materials that existed when this was opened. They can't be renamed: saved blocks may refer to them by name.</summary>
    private HashSet<string?> originalNames = [];

    /// <summary>
    /// Room for all columns, with one gap per card and one more at the end: 4 * (200 + gap) + gap.
    /// </summary>
    public static float Width => Columns * (cardSize.x + Space.Small) + Space.Small;

    public ResourceManager ResourceManager
    {
        get;
        set
        {
            field = value;
            // Collected only here and not in Refresh, so materials that are added later can still
            // be renamed until the manager is set again.
            originalNames = [.. Provider.LevelMaterials.Select(record => record.Name)];
            Refresh();
        }
    } = null!;

    private MaterialProvider Provider => ResourceManager.MaterialProvider;

    /// <summary>Shows a card for each material, and a button that adds one.</summary>
    public void Refresh()
    {
        grid.Transform.DestroyChildren();

        // Some controls look for their parent in Awake(), so call it only when all cards are built.
        using var hold = Waking.DeferAwake();
        foreach (var record in Provider.LevelMaterials) grid.Add(MakeCard(record));
        grid.Add(PushButton(GoogleIcons.add, null)).Named("Add Material").With(button => button.IconSize = 80)
            .WhenClickedOnce(() => AddUnderFreeName(LevelMaterial.CreateStandard()));
    }

    /// <summary>
    /// Avoids the provider's reserved names and also the names of block materials, if a prefab
    /// provider is present.
    /// </summary>
    public string NewName(string name) => Utils.AlternativeName(
        Provider.ReservedNames.Concat(BuilderManager.Instance?.PrefabProvider?.BlockProvider.MaterialNames ?? []), name);

    public void Duplicate(LevelMaterial record) => AddUnderFreeName(record.Clone());

    public async Task Delete(LevelMaterial record)
    {
        const string question = "Are you sure you want to delete this material?";
        var dialogs = DialogUiManager.Instance;
        if (!await dialogs.BuilderYesNoAsync(GoogleIcons.warning, "Delete", question, callback: DialogUiManager.Dangerous)) return;
        // Refreshes only if the deletion succeeded. On failure the cards stay as they are.
        if (DialogUiManager.CheckError("Cannot delete", () => Provider.Delete(record))) ShowChange();
    }

    public async Task Edit(LevelMaterial record)
    {
        var form = View<EditMaterial>();
        form.EditableName = !originalNames.Contains(record.Name);
        // Leaves out the material's own name. Otherwise the form would refuse to keep it
        // unchanged.
        form.TakenNames = [.. Provider.TakenNames.Except([record.Name!])];
        form.ResourceManager = ResourceManager;
        // The form edits a clone, so the record itself changes only when TakeOver stores the
        // result. A null answer means that there is nothing new to show.
        if (await form.Ask("material", record, store: edited => Provider.TakeOver(record, edited)) is not null) ShowChange();
    }

    void IView.Build()
    {
        grid = SceneObject.AddComponent<GridLayout>().Padded(new Padding(Space.Small, Space.Tiny));
        grid.CellSize = cardSize;
        grid.Spacing = Vector2.One * Space.Small;
        grid.Columns = Columns;
    }

    /// <summary>
    /// The formatter gets its provider before the record is applied, because it looks up or creates
    /// the shown material through that provider.
    /// </summary>
    private Component MakeCard(LevelMaterial record)
    {
        var preview = View<MaterialPreview>().Fill(4, Space.Tiny, 4, 4).OutsideLayout();
        preview.SceneObject.AddComponent<LevelMaterialFormatter>().Provider = Provider;

        // Passes the material to the formatter, which shows it in the preview.
        ValueFormatter.Apply(preview, record);

        var card = PushButton(icon: null, text: null).Named(record.Name ?? "");
        var menuIcon = Icon(GoogleIcons.more_vert, 32).At(Corner.TopRight, 0, Space.Tiny, 32, 32);
        card.Holds(preview.Holds(menuIcon));
        OptionsButton.Attach(card).Actions =
        [
            ("Edit", () => Edit(record).Forget()),
            ("Duplicate", () => Duplicate(record)),
            ("Delete", () => Delete(record).Forget()),
        ];
        return card;
    }

    /// <summary>
    /// Renames the record that it is given, which is why Duplicate passes a clone. The name is
    /// chosen before Add, and the grid is rebuilt only if Add succeeds.
    /// </summary>
    private void AddUnderFreeName(LevelMaterial record)
    {
        record.Name = NewName(record.Name!);
        if (DialogUiManager.CheckError("Cannot add material", () => Provider.Add(record))) Refresh();
    }

    /// <summary>
    /// Runs after a dialog, when this editor may already be closed. The inspector and the block
    /// cards are updated even then, and only the editor's own grid depends on IsAlive.
    /// </summary>
    private void ShowChange()
    {
        if (Inspection.Shown is { IsAlive: true } shown) Inspection.Refresh(shown);
        BuilderManager.Instance?.PrefabProvider?.RefreshCards();
        if (IsAlive) Refresh();
    }
}
