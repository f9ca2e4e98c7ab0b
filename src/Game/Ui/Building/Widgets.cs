using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>The parts that screens are written with. Each is made without a parent and returned, so that the calls form the tree.</summary>
public static partial class Widgets
{
    private static UiTheme Look => UiTheme.Current;

    /// <summary>Makes a screen or widget; it wakes when it is whole.</summary>
    public static T View<T>() where T : Component, IView, new()
    {
        using var hold = Waking.HoldBack();
        var view = Element<T>(typeof(T).Name);
        view.Build();
        return view;
    }

    public static T View<T>(UiTheme look) where T : Component, IView, new()
    {
        using var usage = look.Use();
        return View<T>();
    }

    /// <summary>A new rectangle with one component.</summary>
    public static T Element<T>(string? name = null) where T : Component, new() =>
        SceneObject.WithRect(name ?? typeof(T).Name).AddComponent<T>();

    /// <summary>A rectangle that shows nothing; what it holds places itself.</summary>
    public static RectTransform Area(params Component?[] children) =>
        ((RectTransform)SceneObject.WithRect("Area").Transform).Holds(children);

    /// <summary>Takes the room that is left in a row or column.</summary>
    public static RectTransform Spacer() => Area().Sized(flexibleWidth: 1, flexibleHeight: 1);

    public static RowLayout Row(params Component?[] children) => Row(Look.Gap, children);

    public static RowLayout Row(float gap, params Component?[] children) => Area().Named("Row").AsRow(gap, children);

    public static ColumnLayout Column(params Component?[] children) => Column(Look.Gap, children);

    public static ColumnLayout Column(float gap, params Component?[] children) => Area().Named("Column").AsColumn(gap, children);

    /// <summary>Makes an element itself a row, so that it tells the layout around it what its content needs.</summary>
    public static RowLayout AsRow(this Component element, float gap, params Component?[] children)
    {
        var row = element.SceneObject.AddComponent<RowLayout>();
        row.Spacing = gap;
        row.ChildAlign = Corner.Left;
        return row.Holds(children);
    }

    /// <summary>Makes an element itself a column, whose elements are as wide as it is.</summary>
    public static ColumnLayout AsColumn(this Component element, float gap, params Component?[] children)
    {
        var column = element.SceneObject.AddComponent<ColumnLayout>();
        column.Spacing = gap;
        column.ExpandWidth = true;

        // Making its elements wide must not make the column itself greedy.
        return column.Sized(flexibleWidth: element.GetComponent<LayoutElement>() is { FlexibleWidth: >= 0 } ? -1 : 0).Holds(children);
    }

    /// <summary>A dark surface that holds things below each other.</summary>
    public static ColumnLayout Panel(params Component?[] children) =>
        Box(Look.Panel, Look.PanelRadius).Named("Panel").AsColumn(Look.Gap, children).Padded(Look.Padding);

    /// <summary>Gives an element the frame of a field, with its content side by side, and returns the frame.</summary>
    public static Shape AsField(this Component element, params Component?[] content)
    {
        element.AsRow(Space.Tiny, content).Padded(new Padding(Look.FieldMargin, 0)).Sized(height: Look.FieldHeight, flexibleWidth: 1);
        return element.Backed(Look.Field, Look.FieldRadius).GetComponent<Shape>()!.Stroked(Look.Line, Look.Stroke);
    }

    /// <summary>The colour of the surface that a panel, row or column lies on; it gets one if it has none.</summary>
    public static T Backed<T>(this T element, Color color, float? radius = null) where T : Component
    {
        var shape = element.GetOrAddComponent<Shape>();
        shape.Color = color;
        shape.Radius = radius ?? shape.Radius;
        return element;
    }

    /// <summary>A view that is dragged or wheeled over a column longer than itself. It needs a height.</summary>
    public static ScrollView Scroll(Component content)
    {
        const float barWidth = 8;

        // Between the rows there must be something to take hold of.
        var view = Box(Color.Clear).Named("Scroll").SceneObject.AddComponent<ScrollView>();
        view.SceneObject.AddComponent<Mask>();
        view.Content = view.Add(content).Across(0, 0).Hugging(width: false).Rect();

        var bar = view.Add(Box(Color.Clear).Named("Scroll Bar").SceneObject.AddComponent<ScrollBar>()).Fill();
        bar.Rect().AnchorMin = Corner.BottomRight;
        bar.Rect().OffsetMin = new Vector2(-barWidth, 0);
        bar.View = view;
        bar.Handle = bar.Add(Box(Look.Disabled.WithAlpha(0.7f), Shape.Lane)).Fill().Hidden().Rect;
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
