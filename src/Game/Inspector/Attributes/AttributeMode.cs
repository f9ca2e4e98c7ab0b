using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>
/// Shows the fragments of an object (its components with editable attributes): for each a heading, a row for each attribute, and a button
/// for each action.
/// </summary>
public sealed class AttributeMode : Component, IView, IMode
{
    private const string CopyValues = "Copy Values";
    private const string PasteValues = "Paste Values";

    private static readonly Dictionary<Type, bool> advancedViewCache = [];

    private readonly UiTheme theme = UiTheme.Current;
    private readonly List<AttributeRow> rows = [];

    static AttributeMode() => Application.Ended += advancedViewCache.Clear;

    /// <summary>The value of a row's attribute was set, in the row or elsewhere.</summary>
    public event Action<AttributeRow>? Changed;

    public TransformComponent TransformComponent { get; } = new();

    /// <summary>The rows of all sections, including hidden ones.</summary>
    public IReadOnlyList<AttributeRow> Rows => rows;

    public void Inspect(SceneObject block, Action refresh)
    {
        Clear();
        using var hold = Waking.DeferAwake();
        using var usage = theme.MakeCurrent();
        foreach (var fragment in block.GetComponents<IBlockFragment>())
            if (fragment.Show) AddSection(fragment, block, refresh);
    }

    /// <summary>Adds the row of one attribute.</summary>
    public AttributeRow Bind(IBlockFragment fragment, SceneObject target, IBlockAttribute attribute, Action refresh)
    {
        var row = this.Add(AttributeRow.Create(fragment, target, attribute));
        rows.Add(row);
        row.Label.AddOption(CopyValues, () => AttributeClipboard.Copy(row));
        row.Label.AddOption(PasteValues, () =>
        {
            if (AttributeClipboard.Paste(row)) refresh();
        });
        row.Changed += ClearErrors;
        row.Changed += () => Changed?.Invoke(row);

        // If a field can't show its value, the rows after it must still be added.
        row.Label.RunAndShowError(() => AttributeFields.AddTo(row));

        // The inspector updates these three rows when a gizmo moves the object.
        if (fragment is TransformFragment transform && row.Property is PropertyBinding<Vector3> property)
        {
            if (attribute == transform.Position) TransformComponent.Position = property;
            if (attribute == transform.Rotation) TransformComponent.Rotation = property;
            if (attribute == transform.Scale) TransformComponent.Scale = property;
        }

        return row;
    }

    public void BindActions(IEnumerable<BlockAction> actions)
    {
        foreach (var action in actions)
            this.Add(PushButton(null, action.Name.SplitPascalCase().ToUpperInvariant())).WhenClicked(action.Action);
    }

    /// <summary>Scrolls down to a fragment that was just added.</summary>
    public void RevealLastSection()
    {
        if (GetComponentInParent<ScrollView>() is not { Content: { } content } view) return;

        Layout.Rebuild(content);
        view.NormalizedPosition = Vector2.Zero;
        if (GetComponentsInChildren<ComponentLabel>() is [.., var head]) view.Reveal(head.Rect());
    }

    void IView.Build() => this.AsColumn(gap: Space.Tiny);

    private void Clear()
    {
        // The old rows aren't destroyed until the end of the frame. Deactivate them, so that they do nothing in the meantime.
        foreach (var child in Transform.Children()) child.SceneObject.Active = false;

        // This also detaches the old rows. If they remained children until the end of the frame, the new rows would be laid out twice.
        Transform.DestroyChildren();
        rows.Clear();
        TransformComponent.Position = TransformComponent.Rotation = TransformComponent.Scale = null;
    }

    /// <summary>Adds the heading of a fragment with its menu, and below it the rows of its attributes.</summary>
    private void AddSection(IBlockFragment fragment, SceneObject target, Action refresh)
    {
        var head = this.Add(View<ComponentLabel>());
        head.ComponentName = (fragment.ShowName ?? "").SplitPascalCase().ToUpperInvariant();
        var section = fragment.Attributes.Select(attribute => Bind(fragment, target, attribute, refresh)).ToList();

        // Without its transform fragment, a block would lose its position when the level is saved.
        if (fragment is not TransformFragment)
        {
            head.AddOption("Delete", () =>
            {
                // Closes the curve editors in the level, because the buttons that hide them disappear together with the rows.
                foreach (var row in section) DestroyNow(CurveInGameEditor.Find(target, row.Attribute)?.SceneObject);
                DestroyNow((Component)fragment);
                refresh();
            });
        }

        head.AddOption(CopyValues, () => AttributeClipboard.Copy(fragment));
        head.AddOption(PasteValues, () =>
        {
            if (AttributeClipboard.Paste(section)) refresh();
        });

        var advancedRows = section.FindAll(static row => row.Has(AttributeModifier.Advanced));
        head.OnAdvanced += advanced =>
        {
            foreach (var row in advancedRows) row.SceneObject.Active = advanced;
            advancedViewCache[fragment.GetType()] = advanced;
        };

        // If there are advanced rows, show the choice between "Basic" and "Advanced". Then restore what the user chose last.
        head.IsAdvanced = advancedRows.Count > 0;
        head.Advanced = advancedViewCache.GetValueOrDefault(fragment.GetType());
        BindActions(fragment.Actions);
    }

    private void ClearErrors()
    {
        foreach (var row in rows) row.Label.Error = null;
    }
}
