using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A curve in the inspector: a plot that opens the curve dialog, and a button that shows the points in the level.</summary>
public sealed class CurveField : Component, IView, IUiBinding<BezierCurve>
{
    private const float PlotHeight = 150;
    private const int MaxQuadrants = 400;

    private PlotBezier plotBezier = null!;
    private OldButton openEditorButton = null!;
    private Dialog? dialog;
    private SceneObject? target;
    private object? attribute;
    private PropertyBinding<BezierCurve>? propertyBinding;

    public enum EditorMode { Mode2D, Mode3D, Both }

    /// <summary>Raised only for changes made in a dialog. The curve editor in the level writes to the property directly.</summary>
    public event Action<BezierCurve>? OnValueChanged;

    public BezierCurve Value
    {
        get => plotBezier.Curve;
        set
        {
            plotBezier.Curve = value?.Copy() ?? new BezierCurve([]);
            InGameEditor?.Follow(Value);
        }
    }

    public EditorMode Mode
    {
        get;
        set
        {
            field = value;
            plotBezier.SceneObject.Active = value != EditorMode.Mode3D;
            openEditorButton.SceneObject.Active = value != EditorMode.Mode2D;
        }
    } = EditorMode.Both;

    public bool ShowHandles { get; set; } = true;

    /// <summary>The open curve editor in the level, or null. It stays open when the inspector is rebuilt with a new field.</summary>
    private CurveInGameEditor? InGameEditor => target is { IsAlive: true } ? CurveInGameEditor.Find(target, attribute) : null;

    /// <summary>Sets the block and the property that the curve belongs to. The curve editor in the level needs them.</summary>
    /// <param name="curveAttribute">Identifies the curve among those of the block.</param>
    public void Connect(PropertyBinding<BezierCurve> binding, SceneObject block, object curveAttribute)
    {
        target = block;
        attribute = curveAttribute;
        propertyBinding = binding;
        InGameEditor?.Follow(Value);
        ShowCaption();
    }

    /// <summary>Asks for the measures of a circle, which then replaces the curve.</summary>
    public async Task MakeCircle()
    {
        var settings = new CircleSettings();
        var isConfirmed = await DialogUiManager.Instance.BuilderAutoBind(settings);
        if (!isConfirmed || !IsAlive) return;

        // There must be at least one quarter, because no block can follow a curve with a single point.
        settings.Quandrants = Math.Clamp(settings.Quandrants, 1, MaxQuadrants);
        Apply(CircleCurveFactory.Build(settings));
    }

    void IView.Build()
    {
        this.Sized(flexibleWidth: 1).AsColumn(gap: Space.Tiny,
            plotBezier = Element<PlotBezier>().Sized(height: PlotHeight),
            openEditorButton = PushButton(null, "SHOW CURVE").WhenClicked(ToggleInGameEditor));
        FocusRing.Attach(plotBezier.SceneObject.AddComponent<Button>().WithSound().WhenClicked(buildDialog), UiTheme.Current.FieldRadius);
    }

    protected override void OnDestroy() => dialog?.Close();

    private void buildDialog()
    {
        dialog?.Close();
        dialog = CurveDialog.Open(Value, Apply);
    }

    private void Apply(BezierCurve curve)
    {
        Value = curve;
        OnValueChanged?.Invoke(curve);
    }

    private void ToggleInGameEditor()
    {
        if (InGameEditor is { } open) open.Exit();
        else if (target is not null && propertyBinding is { } binding)
        {
            // The editor is added to the block, where InGameEditor finds it.
            var editor = CurveInGameEditor.Create(target, attribute);
            editor.ShowHandles = ShowHandles;
            editor.OnValueChanged += curve => binding.Value = curve;
            editor.Enter(Value.Copy());
        }

        ShowCaption();
    }

    private void ShowCaption() => openEditorButton.Text = InGameEditor is null ? "SHOW CURVE" : "HIDE CURVE";
}
