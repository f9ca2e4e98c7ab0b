using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>The parts that screens are built of. Each is added below a parent and returned for placing.</summary>
public static class Elements
{
    /// <summary>As seen beside a text of size 1.</summary>
    private const float IconBesideText = 1.35f;

    /// <summary>A canvas over the whole window that follows the user's interface size.</summary>
    public static Canvas Screen(string name, int sortingOrder = 0)
    {
        var canvas = Canvas.Create(name, sortingOrder);
        var scaler = canvas.SceneObject.AddComponent<Dialogs.OverlayCanvasScaler>();
        scaler.Resolution = Style.ReferenceResolution;
        scaler.CanvasScale = Style.StartScale;
        canvas.SceneObject.AddComponent<Dialogs.CanvasScaleSettings>();
        return canvas;
    }

    public static RectTransform AddRect(this Component parent, string name) => (RectTransform)SceneObject.WithRect(name, parent.Transform).Transform;

    private static T Add<T>(Component parent, string name) where T : Component, new() => parent.AddRect(name).SceneObject.AddComponent<T>();

    public static Shape AddShape(this Component parent, Color color, float radius = 0, string name = "Shape")
    {
        var shape = Add<Shape>(parent, name);
        (shape.Color, shape.Radius) = (color, radius);
        return shape;
    }

    public static Image AddImage(this Component parent, string name = "Image") => Add<Image>(parent, name);

    public static Label AddLabel(this Component parent, string text, TextStyle style, Color? color = null, TextAlign align = TextAlign.Left)
    {
        var label = Add<Label>(parent, "Text");
        (label.Text, label.Font, label.Size) = (text, style.Font(), style.Size);
        (label.Color, label.Align, label.RaycastTarget) = (color ?? Style.Text, align, false);
        (label.OutlineWidth, label.OutlineColor) = (style.Edge / style.Size, Style.Ink0);
        return label;
    }

    /// <summary>Shrinks to four fifths where there is no room, and then ends in an ellipsis.</summary>
    public static Label Shrinking(this Label label)
    {
        (label.AutoSize, label.MinSize, label.Overflow) = (true, label.Size * 0.8f, TextOverflow.CutEnd);
        return label;
    }

    public static Label AddIcon(this Component parent, string icon, float size, Color? color = null)
    {
        var label = Add<Label>(parent, "Icon");
        (label.Text, label.Font, label.Size, label.LineHeight) = (icon, Font.Icons, size, 1);
        (label.Color, label.Align, label.RaycastTarget) = (color ?? Style.Text, TextAlign.Center, false);
        return label;
    }

    /// <summary>A dark surface that holds things.</summary>
    public static Shape AddPanel(this Component parent, float opacity = Style.PanelOpacity, float radius = Style.PanelRadius) =>
        parent.AddShape(Style.Ink0.WithAlpha(opacity), radius, "Panel");

    public static RowLayout AddRow(this Component parent, float spacing = 0, Padding padding = default)
    {
        var row = Add<RowLayout>(parent, "Row");
        (row.Spacing, row.Padding, row.ChildAlign) = (spacing, padding, Corner.Left);
        return row;
    }

    public static ColumnLayout AddColumn(this Component parent, float spacing = 0, Padding padding = default)
    {
        var column = Add<ColumnLayout>(parent, "Column");
        (column.Spacing, column.Padding, column.ExpandWidth) = (spacing, padding, true);
        return column;
    }

    /// <summary>A block with a glyph and a caption; either may be none.</summary>
    public static OldButton AddButton(
        this Component parent, string? icon, string? text, TextStyle? style = null, ButtonLook? look = null, float radius = Style.ButtonRadius) =>
        AddButton<OldButton>(parent, icon, text, style ?? Style.ButtonText, look ?? ButtonLook.White, radius, Style.Lip);

    public static ToggleButton AddToggleButton(this Component parent, string iconWhenOff, string iconWhenOn, ButtonLook? look = null)
    {
        var toggle = AddButton<ToggleButton>(parent, iconWhenOff, null, Style.ButtonText, look ?? ButtonLook.White, Style.ButtonRadius, Style.Lip);
        (toggle.IconWhenOff, toggle.IconWhenOn) = (iconWhenOff, iconWhenOn);
        return toggle;
    }

    /// <summary>A round button with a glyph. Place it by its middle.</summary>
    public static OldButton AddRoundButton(this Component parent, string icon, float radius = 44, ButtonLook? look = null)
    {
        var button = AddButton<OldButton>(parent, icon, null, Style.ButtonText, look ?? ButtonLook.White, Shape.Lane, Style.Lip);
        button.IconSize = radius * (radius < 60 ? 1.15f : 1.2f);
        button.Rect().SizeDelta = new Vector2(radius * 2, radius * 2);
        return button;
    }

    /// <summary>The small key of the editors.</summary>
    public static OldButton AddWorkKey(this Component parent, string icon)
    {
        var look = new ButtonLook(Color.White, Color.Black);
        var button = AddButton<OldButton>(parent, icon, null, Style.WorkRow, look, Style.WorkRadius, Style.WorkLipHeight);
        (button.BackgroundDisabled, button.ForegroundDisabled) = (Style.Work2, Style.Work4);
        return button.Sized(56, 52);
    }

    private static T AddButton<T>(Component parent, string? icon, string? text, TextStyle style, ButtonLook look, float radius, float depth)
        where T : OldButton, new()
    {
        using var hold = Waking.HoldBack();
        var face = parent.AddShape(look.Background, radius, text ?? "Button");
        var content = face.AddRow(style.Size * 0.5f).Fill();
        content.ChildAlign = Corner.Center;
        content.Padding = new Padding(24, 0);

        var button = face.SceneObject.AddComponent<T>();
        (button.Face, button.Content) = (face, content.Rect());
        button.IconLabel = content.AddIcon("", style.Size * IconBesideText);
        button.TextLabel = content.AddLabel("", style, align: TextAlign.Center).Shrinking();
        (button.Icon, button.Text) = (icon, text);
        look.Apply(button);
        button.Depth = depth;
        FocusRing.Attach(button, radius, depth);
        return button;
    }

    /// <summary>A field for text of one line, with a hint for the empty one.</summary>
    public static TextField AddField(this Component parent, string hint = "", TextStyle? style = null)
    {
        var used = style ?? Style.Row;
        var field = TextField.Create("Field", parent.Transform, used.Size * 0.6f);
        var face = field.SceneObject.AddComponent<Shape>();
        (face.Color, face.Radius, face.Stroke, face.StrokeColor) = (Style.Ink2, Style.FieldRadius, Style.Stroke, Style.Ink3);
        var text = field.TextLabel!;
        (text.Font, text.Size) = (used.Font(), used.Size);
        field.Caret!.Color = Style.Focus;
        field.Placeholder = text.Transform.Parent!.AddLabel(hint, used, Style.Ink4).Fill();
        field.StateChanged += () => face.StrokeColor = field.HasKeyboard ? Style.Focus : Style.Ink3;
        return field;
    }

    /// <summary>A view that is dragged over a column longer than itself.</summary>
    public static (ScrollView View, ColumnLayout Content) AddScrollList(this Component parent, float spacing = 8)
    {
        var view = parent.AddRect("Scroll").SceneObject.AddComponent<ScrollView>();
        view.SceneObject.AddComponent<Mask>().Radius = Style.FieldRadius;

        // Between the rows there must be something to take hold of.
        view.SceneObject.AddComponent<Shape>().Color = Color.Clear;
        var content = view.AddColumn(spacing);
        var rect = content.Rect;
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (Corner.TopLeft, Corner.TopRight, Corner.Top);
        (rect.AnchoredPosition, rect.SizeDelta) = (Vector2.Zero, Vector2.Zero);
        content.SceneObject.AddComponent<SizeFitter>().Height = SizeFit.Preferred;
        view.Content = rect;
        return (view, content);
    }

    /// <summary>Lies at the right edge of a view's neighbour and shows how much of the content is seen.</summary>
    public static ScrollBar AddScrollBar(this Component parent, ScrollView view)
    {
        var bar = parent.AddShape(Style.Ink2, Shape.Lane, "Scroll Bar").SceneObject.AddComponent<ScrollBar>();
        (bar.View, bar.Handle) = (view, bar.AddShape(Style.Text2, Shape.Lane, "Handle").Fill().Rect);
        return bar;
    }

    /// <summary>A strip over the full width, in a level's colour, with a heading in its middle.</summary>
    public static Label AddHeadingBar(this Component parent, Color color, string? icon, string text, float height = 176)
    {
        var strip = parent.AddShape(color, name: "Heading").Across(0, height);
        (strip.Lip, strip.LipColor) = (Style.StripLip, Style.DarkShadeOf(color));
        var row = strip.AddRow(40).Fill();
        row.ChildAlign = Corner.Center;
        var on = Style.TextOn(color);
        if (icon != null) row.AddIcon(icon, height * 0.48f, on);
        return row.AddLabel(text, Style.Heading, on);
    }

    /// <summary>A lane with a caption on the left; returned is the number on its right.</summary>
    public static Label AddStatLine(this Component parent, string caption, string value)
    {
        var lane = parent.AddShape(Style.Ink2, Shape.Lane, caption).Sized(height: 88);
        var row = lane.AddRow(24, new Padding(44, 0)).Fill();
        row.AddLabel(caption, Style.ButtonText).Shrinking().Sized(flexibleWidth: 1);
        var number = row.AddLabel(value, Style.Number, align: TextAlign.Right);
        number.EvenDigits = true;
        return number;
    }

    /// <summary>The place of a medal, and the medal itself unless it is none. Place it by its middle.</summary>
    public static Image? AddMedal(this Component parent, Data.MedalType medal, float radius = 60)
    {
        var place = parent.AddShape(Style.Ink2, Shape.Lane, "Medal");
        (place.Stroke, place.StrokeColor) = (Style.Stroke, Style.Ink3);
        place.Rect.SizeDelta = new Vector2(radius * 2, radius * 2);
        place.Sized(radius * 2, radius * 2);
        if (medal == Data.MedalType.None) return null;

        var image = place.AddImage().At(Corner.Center, 0, 0, radius * 2 * MedalSprites.Margin, radius * 2 * MedalSprites.Margin);
        (image.Sprite, image.Color) = (MedalSprites.Of(medal), MedalSprites.ColorOf(medal));
        return image;
    }
}
