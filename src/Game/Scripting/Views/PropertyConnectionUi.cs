using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>A row of a node's panel: a socket at the edge of the panel, with the name and type of the socket beside it.</summary>
public sealed class PropertyConnectionUi : Component
{
    public const float Height = 64;

    /// <summary>Distance between the panel's edge and the labels.</summary>
    public const float Inset = 48;

    private const float LineHeight = 28;
    private const float NameTop = 4;

    /// <summary>The type is slightly closer to the name than a normal line of text.</summary>
    private const float TypeTop = NameTop + LineHeight - 2;

    public Socket socketUi = null!;

    /// <summary>Name of the socket.</summary>
    private Label label = null!;

    /// <summary>Type of the socket's value.</summary>
    private Label label2 = null!;

    /// <summary>Whether this is the row of an input, at the left edge of the panel, or of an output, at the right edge.</summary>
    public SocketType Socket
    {
        get;
        set
        {
            SetType(value);
            field = value;
        }
    }

    public string Label
    {
        set => label.Text = value;
    }

    public string Label2
    {
        set => label2.Text = value;
    }

    public float WantedWidth => Inset + MathF.Max(label.PreferredWidth, label2.PreferredWidth);

    public static PropertyConnectionUi Create(NodeField field, SocketType type, bool isRun)
    {
        var row = Element<PropertyConnectionUi>();
        row.label = Text("", Style.EditorRow).AcrossTop(NameTop, LineHeight, Inset);
        row.label2 = Text("", Style.EditorRow with { Size = 20 }, Style.EditorText2).AcrossTop(TypeTop, LineHeight, Inset);
        row.socketUi = Scripting.Socket.Create<Socket>(isRun);
        row.Holds(row.label, row.label2, row.socketUi);

        // Moves the socket and the labels to the left or right edge.
        row.Socket = type;
        row.Label = field.Name.SplitPascalCase();

        // The second label shows the type of the value.
        row.Label2 = field.Type.GetSimpleAliasName();
        return row;
    }

    public void SetType(SocketType socketType)
    {
        socketUi.SetType(socketType);
        label.Align = socketType == SocketType.Input ? TextAlign.Left : TextAlign.Right;
        label2.Align = label.Align;
    }
}
