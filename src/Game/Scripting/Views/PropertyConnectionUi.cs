using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>One row of a node's panel: a socket on the panel's edge, with its name and type beside it.</summary>
public sealed class PropertyConnectionUi : Component
{
    public const float Height = 64;

    /// <summary>From the panel's edge to the texts.</summary>
    public const float Inset = 48;

    private const float LineHeight = 28;
    private const float NameTop = 4;

    /// <summary>A little less than a line below the name, so that both texts are seen as one.</summary>
    private const float TypeTop = NameTop + LineHeight - 2;

    public Socket socketUi = null!;

    private Label label = null!;
    private Label label2 = null!;

    /// <summary>Whether the row lies on the left edge of the panel, as an input, or on the right.</summary>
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
        row.Holds(
            row.label = Text("", Style.WorkRow).AcrossTop(NameTop, LineHeight, Inset),
            row.label2 = Text("", Style.WorkRow with { Size = 20 }, Style.WorkText2).AcrossTop(TypeTop, LineHeight, Inset),
            row.socketUi = Scripting.Socket.Create<Socket>(isRun));
        row.Socket = type;
        row.Label = field.Name.SplitPascalCase();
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
