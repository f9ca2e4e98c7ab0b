using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Functions that create the elements of a screen. Child elements are arguments, so nested calls form the hierarchy.</summary>
public static partial class Widgets
{
    private static UiTheme Theme => UiTheme.Current;

    /// <summary>Creates a screen or widget. Awake() is called on its components only when all of it is built.</summary>
    public static T View<T>() where T : Component, IView, new()
    {
        using var hold = Waking.DeferAwake();
        var view = Element<T>(typeof(T).Name);
        view.Build();
        return view;
    }

    public static T View<T>(UiTheme theme) where T : Component, IView, new()
    {
        using var usage = theme.MakeCurrent();
        return View<T>();
    }

    /// <summary>Creates a rectangle with one component.</summary>
    public static T Element<T>(string? name = null) where T : Component, new() =>
        SceneObject.WithRect(name ?? typeof(T).Name).AddComponent<T>();

    /// <summary>An invisible rectangle without a layout: its children set their own positions.</summary>
    public static RectTransform Area(params Component?[] children) =>
        ((RectTransform)SceneObject.WithRect("Area").Transform).Holds(children);

    /// <summary>An empty element that takes the remaining space in a row or column.</summary>
    public static RectTransform Spacer() => Area().Sized(flexibleWidth: 1, flexibleHeight: 1);

    public static RowLayout Row(params Component?[] children) => Row(Theme.Gap, children);

    public static RowLayout Row(float gap, params Component?[] children) => Area().Named("Row").AsRow(gap, children);

    public static ColumnLayout Column(params Component?[] children) => Column(Theme.Gap, children);

    public static ColumnLayout Column(float gap, params Component?[] children) => Area().Named("Column").AsColumn(gap, children);

    /// <summary>Turns an existing element into a row. It requests the size of its content from the layout that contains it.</summary>
    public static RowLayout AsRow(this Component element, float gap, params Component?[] children)
    {
        var row = element.SceneObject.AddComponent<RowLayout>();
        row.Spacing = gap;
        row.ChildAlign = Corner.Left;
        return row.Holds(children);
    }

    /// <summary>Turns an existing element into a column, whose children are as wide as the column.</summary>
    public static ColumnLayout AsColumn(this Component element, float gap, params Component?[] children)
    {
        var column = element.SceneObject.AddComponent<ColumnLayout>();
        column.Spacing = gap;
        column.ExpandWidth = true;

        // ExpandWidth would also make the column itself claim free width in its parent. A flexible width of 0 prevents that.
        var hasFlexibleWidth = element.GetComponent<LayoutElement>() is { FlexibleWidth: >= 0 };
        if (!hasFlexibleWidth) column.Sized(flexibleWidth: 0);
        return column.Holds(children);
    }

    /// <summary>A column with padding and a background.</summary>
    public static ColumnLayout Panel(params Component?[] children) =>
        Box(Theme.Panel, Theme.PanelRadius).Named("Panel").AsColumn(Theme.Gap, children).Padded(Theme.Padding);

    /// <summary>Gives an element the frame of a field, with its content side by side, and returns the frame.</summary>
    public static Shape AsField(this Component element, params Component?[] content)
    {
        element.AsRow(Space.Tiny, content).Padded(new Padding(Theme.FieldMargin, 0)).Sized(height: Theme.FieldHeight, flexibleWidth: 1);
        return element.WithBackground(Theme.Field, Theme.FieldRadius).GetComponent<Shape>()!.Stroked(Theme.Line, Theme.Stroke);
    }

    /// <summary>Sets the colour of an element's background, and adds the background if there is none.</summary>
    public static T WithBackground<T>(this T element, Color color, float? radius = null) where T : Component
    {
        var shape = element.GetOrAddComponent<Shape>();
        shape.Color = color;
        shape.Radius = radius ?? shape.Radius;
        return element;
    }

    /// <summary>Scrolls a column that is longer than the view, by drag or with the mouse wheel. The view needs a fixed height.</summary>
    public static ScrollView Scroll(Component content)
    {
        const float barWidth = 8;

        // This box is invisible, but lets the user also drag the gaps between the rows.
        var view = Box(Color.Clear).Named("Scroll").SceneObject.AddComponent<ScrollView>();
        view.SceneObject.AddComponent<Mask>();
        view.Content = view.Add(content).AcrossTop(top: 0, height: 0).FittingContent(width: false).Rect();

        var bar = view.Add(Box(Color.Clear).Named("Scroll Bar").SceneObject.AddComponent<ScrollBar>()).Fill();
        bar.Rect().AnchorMin = Corner.BottomRight;
        bar.Rect().OffsetMin = new Vector2(-barWidth, 0);
        bar.View = view;

        // Hidden until the scroll bar finds that the content is higher than the view.
        var handle = bar.Add(Box(Theme.Disabled.WithAlpha(0.7f), Shape.Pill)).Fill().Hidden();
        bar.Handle = handle.Rect;
        return view;
    }

    public static Shape Box(Color color, float radius = 0)
    {
        var shape = Element<Shape>();
        shape.Color = color;
        shape.Radius = radius;
        return shape;
    }

    public static Shape Stroked(this Shape shape, Color color, float width)
    {
        shape.StrokeColor = color;
        shape.Stroke = width;
        return shape;
    }

    public static Image Picture() => Element<Image>("Picture");
}
