using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>The editor's panel for the selection: its picture and name, what can be done with it, and all its values.</summary>
public sealed class InspectorUi : SceneSingleton<InspectorUi>, IView, IUiBinding<SceneObject?>
{
    private const float Margin = 12;
    private const float BindingDelay = 0.2f;

    /// <summary>Seconds from the last change until the picture is updated, so that a drag doesn't update it in each frame.</summary>
    private const float PictureDelay = 0.4f;

    /// <summary>The width that three numbers need side by side. In a narrower panel, everything shrinks, down to half its size.</summary>
    private const float NeededWidth = 340;
    private const float MinScale = 0.5f;

    /// <summary>A fragment that runs scripts, but has none yet. It isn't offered, because each script is offered by its own name.</summary>
    private const string BareScriptFragment = "scriptgraph";

    private readonly PropertyBinding<bool> isSnapping = new(value: true);
    private RectTransform sheet = null!;
    private CanvasGroup group = null!;
    private PreviewImage prefabPreview = null!;
    private InputBox prefabName = null!;
    private OldButton addFragment = null!;
    private OldButton duplicate = null!;
    private OldButton delete = null!;
    private OldButton unpack = null!;
    private OldButton open = null!;
    private OldButton createBlock = null!;
    private IconToggle isSnappingToggle = null!;
    private ScrollView scroller = null!;
    private AttributeMode attributeMode = null!;
    private CurveMode curveMode = null!;
    private SceneObject? value1;
    private bool outdated;
    private double? pictureDue;

    /// <summary>Never raised, because the panel only shows the selection.</summary>
    public event Action<SceneObject?> OnValueChanged
    {
        add { }
        remove { }
    }

    /// <summary>The object whose settings are shown. Setting it builds the panel anew, even for the same object.</summary>
    public SceneObject? Value
    {
        get => value1 is { IsAlive: true } ? value1 : null;
        set
        {
            // If another block of the same kind is selected, keep the scroll position, to show the same rows.
            var isOfOtherKind = value?.GetComponent<Block>()?.ID != Value?.GetComponent<Block>()?.ID;
            if (isOfOtherKind) scroller.Offset = Vector2.Zero;
            value1 = value;
            Select();
        }
    }

    private static BuilderManager Builder => BuilderManager.Instance;

    private static DialogUiManager Dialogs => DialogUiManager.Instance;

    private Block CurrentPrefab => Value!.GetComponent<Block>()!;

    private PropertyBinding<Vector3>? positionProp => attributeMode.TransformComponent.Position;

    private PropertyBinding<Vector3>? rotationProp => attributeMode.TransformComponent.Rotation;

    private PropertyBinding<Vector3>? scaleProp => attributeMode.TransformComponent.Scale;

    /// <summary>Rebuilds the panel for the selected object, or hides it if nothing is selected.</summary>
    public void Select()
    {
        outdated = false;
        Inspection.Shown = Value;
        group.Alpha = Value is null ? 0 : 1;
        group.Interactable = group.BlocksRaycasts = Value is not null;

        // Ends text input in the panel, because its fields are about to be replaced.
        if (EventSystem.Selected?.Transform.IsChildOf(Transform) == true) EventSystem.Select(null);
        if (Value is not { } inspected) return;

        ShowHeader(inspected);
        attributeMode.Inspect(inspected, Select);
        curveMode.Inspect(inspected, Select);
    }

    /// <summary>Asks which fragment or script the inspected block shall get.</summary>
    public async Task AddComponent()
    {
        var block = Value!;
        var factories = LevelDeserializer.DynamicComponents(Builder.ResourceManager.ScriptProvider);
        var chosen = await Dialogs.FilterDialog(factories.Keys.Where(static key => key != BareScriptFragment));
        if (chosen is null || !block.IsAlive) return;

        // LogError runs the action, and shows the error in the console if it fails. Select then adds the new section to the panel.
        BuilderUi.LogError(() => Builder.PrefabProvider.AddFragment(block, factories[chosen]));
        Select();
        attributeMode.RevealLastSection();
    }

    public void Duplicate() => Builder.DuplicatePrefab();

    public void Delete() => Builder.DeletePrefab();

    /// <summary>Call this or one of the next two methods when a gizmo has changed the object.</summary>
    public void RefreshPosition() => Refresh(positionProp);

    public void RefreshRotation() => Refresh(rotationProp);

    public void RefreshScale() => Refresh(scaleProp);

    /// <summary>Renders a new picture of the inspected object. The caller has to destroy the returned texture.</summary>
    public Texture2D RunTexture() =>
        SceneManager.Find<BlockPortrait>()!.Take(Value!, (int)prefabPreview.Size.x, (int)prefabPreview.Size.y);

    void IView.Build()
    {
        sheet = this.Fill().Add(Area()).At(Corner.TopLeft, 0, 0, NeededWidth, 0);
        sheet.AsColumn(gap: 0,
            Column(gap: Margin,
                Row(gap: Margin,
                    prefabPreview = View<PreviewImage>(),
                    Column(gap: Margin,
                        prefabName = View<InputBox>().Sized(height: UiTheme.Current.ButtonHeight),
                        Row(gap: 4,
                            addFragment = Key(GoogleIcons.list, "Add a behaviour or script").WhenClicked(AddComponent),
                            duplicate = Key(GoogleIcons.content_copy, "Duplicate").WhenClickedOnce(Duplicate),
                            delete = Key(GoogleIcons.delete, "Delete the block").WhenClickedOnce(Delete),

                            // These two places stay when their buttons are hidden. Otherwise, "delete" would move under the pointer.
                            Row(gap: 0,
                                open = Key(GoogleIcons.edit, "Open the group")
                                    .WhenClicked(() => Builder.SaveAndLoadSection(CurrentPrefab.ID!)),
                                createBlock = Key(GoogleIcons.add, "Add to the palette").WhenClickedOnce(() => Builder.CreateBlock()))
                                .Stretching(),
                            Row(gap: 0,
                                unpack = Key(GoogleIcons.remove, "Unpack the group")
                                    .WhenClickedOnce(() => BuilderUi.LogError(() => Builder.DeconstructSection(CurrentPrefab))))
                                .Stretching())).Stretching())
                    .Aligned(Corner.TopLeft),
                Row(
                    isSnappingToggle = IconToggle.Create(GoogleIcons.grid_on).WithTooltip("Snap to steps"),
                    EditorButton(GoogleIcons.settings).WithTooltip("Snapping steps").WhenClicked(ShowSnappingSettings),
                    Area().Stretching(),
                    EditorButton(GoogleIcons.view_quilt).WithTooltip("Arrange the panels").WhenClicked(ChooseLayout)))
                .Padded(new Padding(Margin, Margin, Margin, Space.Small)),
            scroller = Scroll(
                Column(
                    attributeMode = View<AttributeMode>(),
                    curveMode = View<CurveMode>()).Padded(new Padding(Margin, 0, Margin, Space.Medium)))
                .Sized(flexibleHeight: 1));
        group = this.AddCanvasGroup();
        prefabName.OnValueChanged += Rename;
        attributeMode.Changed += MarkPictureOutdated;
        isSnapping.BindProperty(isSnappingToggle);
        isSnapping.OnValueChanged += SwitchSnapping;
        Select();
    }

    protected override void OnSingletonAwake()
    {
        Inspection.Outdated += MarkOutdated;
        Destroyed += _ =>
        {
            Inspection.Outdated -= MarkOutdated;
            Inspection.Shown = null;
        };
    }

    protected override void Start()
    {
        this.RunDelayed(BindingDelay, () => Builder.SelectedPrefab.BindProperty(this));
        GridSnapping.Connect(Builder.tools, owner: this);
    }

    protected override void OnEnable() => OnRectChanged();

    protected override void OnRectChanged()
    {
        var room = this.Rect().Size;
        var scale = Math.Clamp(room.x / NeededWidth, MinScale, 1);
        sheet.LocalScale = Vector3.One * scale;
        sheet.SizeDelta = room / scale;
    }

    protected override void Update()
    {
        if (outdated) Select();
        if (pictureDue <= Clock.RealTime && Value is { } inspected) ShowPicture(inspected);
    }

    private static OldButton Key(string icon, string tooltip) =>
        EditorButton(icon).WithTooltip(tooltip).Stretching().With(key => key.IconSize = 30);

    private static void ShowSnappingSettings() =>
        Dialogs.editorBody(GoogleIcons.edit, "Snapping", View<SnappingSettings>().Transform, cancel: true, noMessage: "Close");

    private static async Task ChooseLayout()
    {
        (string Name, BinaryTreeNode<LayoutNode>? Tree)[] layouts =
            [("default", LayoutSettings.DefaultLayout), ("alternative", LayoutSettings.InLineLayout)];
        var chosen = await Dialogs.BuilderOptionsDialog(layouts, GoogleIcons.view_quilt, "layout", entry => entry.Name.ToUpperInvariant());
        if (chosen.Tree is { } tree) BuilderUi.Instance.layout.Layout = tree;
    }

    /// <summary>Rebuilds the panel only in the next update, because the field that caused this is still busy.</summary>
    private void MarkOutdated() => outdated = true;

    /// <summary>Shows the object's picture and name, and the buttons for what can be done with it.</summary>
    private void ShowHeader(SceneObject inspected)
    {
        // The placeholder of a group that can't be built counts as a block, too, but has no Block component.
        var isBlock = BuilderManager.IsBlock(inspected);
        var block = inspected.GetComponent<Block>();
        var isGroup = block is { Group: true, ID: not null };
        ShowPicture(inspected);
        prefabName.Value = inspected.Name;
        prefabName.ReadOnly = !isBlock;
        addFragment.Interactable = isBlock && block is not null;
        duplicate.Interactable = delete.Interactable = isBlock;
        unpack.SceneObject.Active = open.SceneObject.Active = isGroup;

        // A read-only group can't be opened, because changes to it couldn't be saved.
        open.Interactable = isGroup && Builder.PrefabProvider.BlockProvider.GetGroup(block!.ID!) is { Writable: true };

        var isEmptyContainer = block?.ID is null && inspected.Transform.ChildCount == 0;
        createBlock.SceneObject.Active = isBlock && !isGroup && !isEmptyContainer;
    }

    private void MarkPictureOutdated(AttributeRow row)
    {
        if (row.Property != positionProp) pictureDue = Clock.RealTime + PictureDelay;
    }

    private void ShowPicture(SceneObject inspected)
    {
        pictureDue = null;
        var isSeen = inspected.GetComponent<Block>() is not null
            && inspected.GetComponentsInChildren<Renderer>().Exists(static part => part.SceneObject.Layer != Layers.RenderMeshIgnore);
        prefabPreview.Image = isSeen ? RunTexture() : null;
    }

    /// <summary>
    /// Writes the value again, because meshes and rows notice changes of the attribute, but not of the transform. It isn't snapped here,
    /// since the gizmos do that, and only for the dragged axes.
    /// </summary>
    private void Refresh(PropertyBinding<Vector3>? row)
    {
        if (Value is not null) row?.Value = row.Value;
    }

    private void Rename(string name)
    {
        Value?.Name = name;
        BuilderUi.Instance.hierarchy.UpdateSelected();
    }

    private void SwitchSnapping(bool on)
    {
        GridSnapping.SetSnapping(Builder.tools, on);
        if (on && Value is not null) GridSnapping.Snap(attributeMode.TransformComponent);
    }
}
