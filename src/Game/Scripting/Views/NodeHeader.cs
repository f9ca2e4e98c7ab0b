using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>The coloured top of a node's panel, with its name and class. The name is a text field only while it's being edited.</summary>
public sealed class NodeHeader : Component, IView
{
    public const float Height = 88;

    private const float Inset = PropertyConnectionUi.Inset;

    /// <summary>Even an empty name must leave something to click.</summary>
    private const float MinNameWidth = 64;

    public static readonly Color TriggerColor = Tinted(new Color(0, 1, 0));
    public static readonly Color Yellow = Color.Rgb(0xFFEB04);

    private Shape topBackground = null!;
    private Label title = null!;
    private Label labelField2 = null!;
    private InputBox? labelField;
    private Node node = null!;

    /// <summary>Raised for each letter of a new name; <see cref="OnRenamed"/> follows when the name is finished.</summary>
    public event Action? OnTyped;

    public event Action? OnRenamed;

    public float WantedWidth => 2 * Inset + MathF.Max(title.PreferredWidth, labelField2.PreferredWidth);

    public Color Color => topBackground.Color;

    /// <summary>Shows the name and type of a node.</summary>
    /// <param name="alone">Whether the panel has no body below the header.</param>
    public void Show(Node newNode, bool alone)
    {
        node = newNode;
        var nodeClass = node.Instance.GetType();
        var isConstant = node.Type is NodeType.Attribute or NodeType.Value;
        Type[] shownTypes = isConstant ? nodeClass.GenericTypeArguments : [nodeClass, .. nodeClass.GenericTypeArguments];
        title.Text = node.Name.SplitPascalCase() ?? "";
        labelField2.Text = string.Join(' ', shownTypes.Select(type => type.GetSimpleAliasName()));
        topBackground.RoundCorners = alone ? Corners.All : Corners.TopLeft | Corners.TopRight;
        Repaint();
    }

    /// <summary>The colour tells the kind of the node.</summary>
    public void Repaint()
    {
        topBackground.Color = node.Type switch
        {
            NodeType.Trigger => TriggerColor,
            NodeType.Attribute => Tinted(new Color(0, 0, 1)),
            NodeType.Value => Tinted(Yellow),
            NodeType.Action => Color.Rgb(0x4A5262),
            _ => throw new ArgumentOutOfRangeException(null, $"Node [{node.Name}] is of no known kind."),
        };
        title.Color = Style.TextOn(Color);
        labelField2.Color = title.Color;
    }

    /// <summary>Whether the pointer is on the letters of the name, and not on the empty space after them.</summary>
    public bool IsNameAt(Vector2 pointer)
    {
        var titleArea = title.Rect.Rect;
        Vector2 position = title.Rect.InverseTransformPoint(pointer);
        var nameWidth = MathF.Max(title.PreferredWidth, MinNameWidth);
        return titleArea.Contains(position) && position.x - titleArea.XMin <= nameWidth;
    }

    public void Rename()
    {
        labelField ??= MakeField();
        labelField.Value = title.Text;
        labelField.SceneObject.Active = true;
        labelField.Field.Select();
    }

    void IView.Build()
    {
        topBackground = SceneObject.AddComponent<Shape>();
        topBackground.Radius = NodeUi.Radius - Style.WorkStroke;
        this.AcrossTop(Style.WorkStroke, Height - 2 * Style.WorkStroke, Style.WorkStroke).Holds(
            title = Text("", Style.Caption with { Size = 28 }).WithoutMarkup().Shrinking().AcrossTop(8, 40, Inset - Style.WorkStroke),
            labelField2 = Text("", Style.WorkRow with { Size = 20 }).Shrinking().AcrossTop(48, 28, Inset - Style.WorkStroke));
    }

    private static Color Tinted(Color color) => color.TransformHSV(0, 0.9f, 0.8f).WithAlpha(1);

    /// <summary>The field in which authors type a new name. It covers the old one.</summary>
    private InputBox MakeField()
    {
        var box = this.Add(View<InputBox>()).AcrossTop(8, 40, Space.Wide);
        box.OnValueChanged += text =>
        {
            node.Name = text;
            title.Text = text;
            OnTyped?.Invoke();
        };
        box.Field.Submitted += _ => EventSystem.Select(null);
        box.Field.EditEnded += _ => box.SceneObject.Active = false;
        box.Field.EditEnded += _ => OnRenamed?.Invoke();
        return box;
    }
}
