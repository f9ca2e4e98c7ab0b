using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>Header of a node's panel, with the name and type of the node. The text field is only shown while the name is edited.</summary>
public sealed class NodeHeader : Component, IView
{
    public const float Height = 88;

    private const float Inset = PropertyConnectionUi.Inset;

    /// <summary>Width of the area that can be clicked to edit an empty or very short name.</summary>
    private const float MinNameWidth = 64;

    public static readonly Color TriggerColor = Tinted(new Color(0, 1, 0));
    public static readonly Color Yellow = Color.Rgb(0xFFEB04);

    private Shape background = null!;
    private Label title = null!;
    private Label typeLabel = null!;
    private InputBox? nameField;
    private Node node = null!;

    /// <summary>Raised for each change while the user types a new name.</summary>
    public event Action? OnTyped;

    /// <summary>Raised when the user has finished editing the name.</summary>
    public event Action? OnRenamed;

    public float WantedWidth => 2 * Inset + MathF.Max(title.PreferredWidth, typeLabel.PreferredWidth);

    /// <param name="hasBody">Whether the panel has a body below the header.</param>
    public void Show(Node newNode, bool hasBody)
    {
        node = newNode;
        var nodeClass = node.Instance.GetType();
        var isConstant = node.Type is NodeType.Attribute or NodeType.Value;
        Type[] shownTypes = isConstant ? nodeClass.GenericTypeArguments : [nodeClass, .. nodeClass.GenericTypeArguments];
        title.Text = node.Name.SplitPascalCase() ?? "";
        typeLabel.Text = string.Join(' ', shownTypes.Select(type => type.GetSimpleAliasName()));
        background.RoundCorners = hasBody ? Corners.TopLeft | Corners.TopRight : Corners.All;
        Repaint();
    }

    /// <summary>Updates the colours, which depend on the type of the node.</summary>
    public void Repaint()
    {
        background.Color = node.Type switch
        {
            NodeType.Trigger => TriggerColor,
            NodeType.Attribute => Tinted(new Color(0, 0, 1)),
            NodeType.Value => Tinted(Yellow),
            NodeType.Action => Color.Rgb(0x4A5262),
            _ => throw new ArgumentOutOfRangeException(null, $"Node [{node.Name}] is of no known kind."),
        };

        var textColor = Style.TextOn(background.Color);
        title.Color = textColor;
        typeLabel.Color = textColor;
    }

    /// <summary>Whether the pointer is on the name of the node, and not on the empty space to the right of it.</summary>
    public bool IsNameAt(Vector2 pointer)
    {
        var titleArea = title.Rect.Rect;
        Vector2 position = title.Rect.InverseTransformPoint(pointer);
        var nameWidth = MathF.Max(title.PreferredWidth, MinNameWidth);
        return titleArea.Contains(position) && position.x - titleArea.XMin <= nameWidth;
    }

    public void Rename()
    {
        nameField ??= MakeField();
        nameField.Value = title.Text;
        nameField.SceneObject.Active = true;
        nameField.Field.Select();
    }

    void IView.Build()
    {
        background = SceneObject.AddComponent<Shape>();
        background.Radius = NodeUi.Radius - Style.EditorStroke;
        this.AcrossTop(Style.EditorStroke, Height - 2 * Style.EditorStroke, Style.EditorStroke).Holds(
            title = Text("", Style.Caption with { Size = 28 }).WithoutMarkup().Shrinking().AcrossTop(8, 40, Inset - Style.EditorStroke),
            typeLabel = Text("", Style.EditorRow with { Size = 20 }).Shrinking().AcrossTop(48, 28, Inset - Style.EditorStroke));
    }

    private static Color Tinted(Color color) => color.TransformHSV(0, 0.9f, 0.8f).WithAlpha(1);

    /// <summary>Creates the text field for editing the name. It covers the title.</summary>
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
