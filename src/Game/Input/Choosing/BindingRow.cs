/*
 * Shows one bindable action with the elements bound to it, and swaps the key caps for a prompt
 * while IsWaiting is set. Build has to run first, as Show and Repaint use the parts that it
 * creates. Show replaces the title and the caps, while Repaint derives colours and visibility from
 * IsWaiting and the button's State.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>A row that shows an action and its keys, drawn as key caps. It turns yellow while it waits for a new key.</summary>
public sealed class BindingRow : Button, IView
{
    private const float CapSize = 60;
    private const float CapLip = 6;
    private const float ArrowFontSize = 40;

    private static readonly Color normalColor = Style.Ink2.WithAlpha(0.6f);

    private Shape face = null!;
    private Label title = null!;
    private Label prompt = null!;
    private RowLayout caps = null!;

    public bool IsWaiting
    {
        get;
        set
        {
            field = value;
            Repaint();
        }
    }

    public void Show(Bindable action, IEnumerable<ElementBinding> elements)
    {
        // The loop below ends only if DestroyNow takes a child out of its parent at once. With a
        // delayed destruction, ChildCount wouldn't fall.
        title.Text = action.Title;
        while (caps.Transform.ChildCount > 0) DestroyNow(caps.Transform.GetChild(0).SceneObject);
        caps.Holds([.. elements.Select(MakeKeyCap)]);
    }

    void IView.Build()
    {
        face = this.WithBackground(normalColor, Style.SliderRadius).GetComponent<Shape>()!;
        this.AsRow(gap: Space.Small,
                title = Text().Shrinking().Stretching(),
                prompt = Text("PRESS A KEY OR BUTTON", Style.Caption with { Size = 28 }, Style.OnPaper),
                caps = Row(gap: Space.Small).Padded(new Padding(0, 0, 0, CapLip)))
            .Padded(new Padding(28, 0)).Sized(height: 100);
        FocusRing.Attach(this, Style.SliderRadius);
        StateChanged += Repaint;
        this.WithSound().Repaint();
    }

    /// <summary>Draws a key or button as a raised cap with its name.</summary>
    private static Component MakeKeyCap(ElementBinding element)
    {
        var label = Text(DeviceNames.NameOf(element).ToUpperInvariant(), Style.Caption, Style.OnPaper, TextAlign.Center).WithoutMarkup();
        var isArrow = element.Key is >= KeyCode.UpArrow and <= KeyCode.RightArrow;
        if (isArrow) label.Size = ArrowFontSize;

        var cap = Box(Style.Paper, Style.FieldRadius).Sized(height: CapSize);
        cap.Lip = CapLip;
        cap.LipColor = Style.PaperLip;
        // The minimum width equals the height, 60, so a short name such as "A" gets a square cap
        // and a longer name widens it.
        cap.GetComponent<LayoutElement>()!.MinWidth = CapSize;
        return cap.AsRow(gap: 0, label).Aligned(Corner.Center).Padded(new Padding(isArrow ? 0 : Space.Small, 0));
    }

    private void Repaint()
    {
        // Waiting wins over the button's state, so a row that is highlighted while it waits keeps
        // the focus colour.
        face.Color = IsWaiting ? Style.Focus : State == SelectableState.Normal ? normalColor : Style.Ink3;
        title.Color = IsWaiting ? Style.OnPaper : Style.Text;
        prompt.SceneObject.Active = IsWaiting;
        caps.SceneObject.Active = !IsWaiting;
    }
}
