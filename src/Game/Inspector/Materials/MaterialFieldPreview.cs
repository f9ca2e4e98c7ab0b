using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A card that shows a material. A left click changes the shape it's shown on; the owner decides what other clicks do.</summary>
public sealed class MaterialFieldPreview : Selectable, IView, IPointerClickHandler, ISubmitHandler
{
    /// <summary>Three fit side by side into the inspector.</summary>
    public const float Side = 112;

    private const float Rim = 4;

    /// <summary>As in <see cref="PointerEvent.PointerId"/>.</summary>
    private const int LeftButton = -1;
    private const int RightButton = -2;

    public Color OnColor = Style.Focus;
    public Color OffColor = Color.White;

    /// <summary>Any click.</summary>
    public event Action<PointerEvent>? OnSelected;

    /// <summary>Raised by all clicks except those with the left mouse button, and by the Enter key.</summary>
    public event Action<PointerEvent>? OnSelectedRight;

    public MaterialPreview Preview { get; private set; } = null!;

    public Material? Material
    {
        get => Preview.Material;
        set => Preview.Material = value;
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        if (!IsInteractable) return;

        if (pointer.PointerId == LeftButton) Preview.CycleRenderTypes();
        else OnSelectedRight?.Invoke(pointer);
        OnSelected?.Invoke(pointer);
    }

    public void OnSubmit(UiEvent data) => OnPointerClick(new PointerEvent { PointerId = RightButton });

    void IView.Build()
    {
        var radius = UiTheme.Current.FieldRadius;
        this.WithBackground(OffColor, radius).Sized(Side, Side, flexibleWidth: 0)
            .Holds(Preview = View<MaterialPreview>().Fill(Rim, Rim, Rim, Rim));
        FocusRing.Attach(this, radius);
        StateChanged += () => this.WithBackground(State == SelectableState.Pressed ? OnColor : OffColor);
    }
}
