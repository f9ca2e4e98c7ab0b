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

    private Label label = null!;
    private Label label2 = null!;

    public float WantedWidth => Inset + MathF.Max(label.PreferredWidth, label2.PreferredWidth);

    public static PropertyConnectionUi Create(Socket socket)
    {
        var isInput = socket.socketType == SocketType.Input;
        var align = isInput ? TextAlign.Left : TextAlign.Right;
        var field = socket.Field!;
        var row = Element<PropertyConnectionUi>();
        socket.Rect().AnchorMin = isInput ? Corner.Left : Corner.Right;
        socket.Rect().AnchorMax = socket.Rect().AnchorMin;
        return row.Holds(
            row.label = Text(field.Name.SplitPascalCase(), Style.WorkRow, align: align).Across(4, LineHeight, Inset),
            row.label2 = Text(field.Type.GetSimpleAliasName(), Style.WorkRow with { Size = 20 }, Style.WorkText2, align)
                .Across(4 + LineHeight - 2, LineHeight, Inset),
            socket);
    }
}
