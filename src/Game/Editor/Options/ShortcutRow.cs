/*
 * Shows a shortcut's name on the left and its key in a raised cap on the right. IView.Build
 * attaches the formatters that write both labels and the one that tints the background, and Show
 * depends on them. ShortcutList calls Show on its rows whenever the waiting shortcut changes.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Shows one of the editor's shortcuts and its key. Yellow while it waits for a new key.</summary>
public sealed class ShortcutRow : Button, IView
{
    private const float CapSize = 44;

    private Shape face = null!;
    private Label title = null!;
    private Label key = null!;

    public void Show(BindAction binding, bool waiting)
    {
        ValueFormatter.Apply(this, binding);
        // Must follow Apply, which writes the real key into this label. The next call with waiting
        // false brings the key back.
        if (waiting) key.Text = "PRESS A KEY";
        title.Color = waiting ? Style.OnPaper : Style.Text;
        // Both states get the same colour while waiting, so highlighting the row doesn't hide that
        // it waits.
        face.GetComponent<TintStateFormatter>()!.DefaultColor = waiting ? Style.Focus : Style.Ink2;
        face.GetComponent<TintStateFormatter>()!.HighlightedColor = waiting ? Style.Focus : Style.Ink3;
    }

    void IView.Build()
    {
        Shape cap;
        face = this.WithBackground(Style.Ink2, Style.SliderRadius).GetComponent<Shape>()!;
        this.AsRow(gap: Space.Small,
                title = Text().WithoutMarkup().Shrinking().Stretching(),
                (cap = Box(Style.Paper, Style.FieldRadius)).AsRow(gap: 0, key = Text("", Style.Caption, Style.OnPaper, TextAlign.Center))
                    .Aligned(Corner.Center).Padded(new Padding(Space.Small, 0)).Sized(height: CapSize))
            .Padded(new Padding(Space.Medium, 0, 12, Style.EditorLipHeight)).Sized(height: 64);
        cap.Lip = Style.EditorLipHeight;
        cap.LipColor = Style.PaperLip;
        title.SceneObject.AddComponent<BuilderBindActionNameFormatter>();
        key.SceneObject.AddComponent<BuilderBindActionCodeFormatter>();
        // Show looks up this component on the face to change its colours, so it has to be attached
        // here.
        TintStateFormatter.Attach(face, Style.Ink2, Style.Ink3, Style.Ink3);
        FocusRing.Attach(this, Style.SliderRadius);
        this.WithSound();
    }
}
