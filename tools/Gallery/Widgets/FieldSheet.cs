/*
 * Puts each inspector field on a card with a caption and a sample value, in three columns above a
 * large curve editor. The local function Card sets the value and then connects the field to the
 * gallery's report line. The list of 250 entries is a dialog of its own and is created at the
 * click.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Tools.Galleries;

/// <summary>The inspector's fields for plain values, colours and curves.</summary>
internal static class FieldSheet
{
    /// <summary>
    /// Each read creates a new curve, so the card and the large editor below do not share points,
    /// and an edit in one leaves the other alone.
    /// </summary>
    private static BezierCurve Bend => new(
    [
        new BezierPoint(Vector3.Zero, default, new Vector3(1.8f, 0, 0)),
        new BezierPoint(new Vector3(4, 2, 0), new Vector3(-2.5f, 0, 0)),
    ]);

    public static Component Build(WidgetGallery gallery)
    {
        ColumnLayout Card<TField, T>(string name, TField field, T value) where TField : Component, IUiBinding<T>
        {
            // Set before Telling attaches its handler, so the sample value itself is not reported.
            field.Value = value;
            return Panel(Caption(name), gallery.Telling(field, name, field));
        }

        return Scroll(Column(gap: Space.Medium,
            Row(gap: Space.Medium,
                Column(gap: Space.Small,
                    Card("VECTOR 2", View<Vector2Field>(), new Vector2(4, 0.5f)),
                    Card("VECTOR 3", View<Vector3Field>(), new Vector3(21, -0.5f, 12)),
                    Card("VECTOR 4", View<Vector4Field>(), new Vector4(0, 0, 0, 1))).Stretching(),
                Column(gap: Space.Small,
                    Card("SWITCH", View<BoolField>(), true),
                    Card("ONE OR NONE", View<OptionsSelectField>().With(field => field.Values = ["Ice", "Wood", "Sand"]), (string?)null),
                    Card("ONLY TO READ", View<StringReadonlyField>(), "Ring gate"),
                    PushButton(null, "PICK ONE OF 250").WhenClicked(() => Pick(gallery))).Stretching(),
                Column(gap: Space.Small,
                    Card("COLORS", View<ColorArrayField>(), new[] { Color.Rgb(0x2F7BE0), Color.Rgb(0xF2A51C), Color.Clear }),
                    Card("CURVE", View<CurveField>().With(field => field.Mode = CurveField.EditorMode.Mode2D), Bend)).Stretching())
                .Aligned(Corner.TopLeft),
            View<BezierEditor>().Sized(height: 600).With(editor => editor.Curve = Bend)).Padded(Space.Medium));
    }

    private static void Pick(WidgetGallery gallery)
    {
        var dialog = View<SelectDialog>(UiTheme.Editor);
        // Each entry pairs an object with its text. The report uses the object, so "Block 7" is
        // reported as 7.
        dialog.Value = [.. Enumerable.Range(1, 250).Select(number => ((object)number, $"Block {number}"))];
        dialog.OnSelected += pair => gallery.Tell("Picked", pair.Item);
    }
}
