using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Scripting;

/// <summary>An input or output on a node's panel. The user links two sockets by dragging a line from one to the other.</summary>
public class Socket : Component, IBeginDragHandler, IDragHandler, IDropHandler, IEndDragHandler
{
    public Node Node = null!;

    /// <summary>Null for the two sockets in the panel's header, which link the node to the previous and the next one.</summary>
    public NodeField? Field;
    public SocketType socketType;

    private bool isRun;
    private ConnectionLineUi? line;

    /// <summary>Raised when a line is dropped on this socket. The arguments are those of the socket where the line started.</summary>
    public event Action<(Node Node, NodeField? Field)>? OnTryConnect;

    /// <param name="isRun">Whether the socket is for run links instead of data links.</param>
    public static T Create<T>(bool isRun) where T : Socket, new()
    {
        var socket = SocketMark.Create(isRun, collar: true).SceneObject.AddComponent<T>();
        socket.isRun = isRun;
        return socket;
    }

    /// <summary>Makes the socket an input at the left edge of its parent, or an output at the right edge.</summary>
    public void SetType(SocketType socketType)
    {
        var edge = socketType switch
        {
            SocketType.Input => 0,
            SocketType.Output => 1,
            _ => throw new ArgumentOutOfRangeException(nameof(socketType)),
        };
        this.socketType = socketType;
        var rect = this.Rect();
        rect.AnchorMin = rect.AnchorMin.SetX(edge);
        rect.AnchorMax = rect.AnchorMin;
    }

    public void TryConnect((Node Node, NodeField? Field) other) => OnTryConnect?.Invoke(other);

    /// <summary>Creates a line from this socket to the pointer.</summary>
    public void OnBeginDrag(PointerEvent pointer)
    {
        if (!pointer.IsPrimary) return;

        // Add the line beside the panels. As a child of this panel, it would be covered by others.
        var panel = GetComponentInParent<NodeUi>()!;
        line = panel.Transform.Parent!.Add(ConnectionLineUi.Create(isRun, takesClicks: false));
        line.TargetFrom = Transform;

        // The line follows its targets. This one is an invisible element that OnDrag() moves with the pointer.
        line.TargetTo = line.Add(Widgets.Area());
        line.LeftToRight = socketType == SocketType.Output;
    }

    public void OnDrag(PointerEvent pointer)
    {
        if (pointer.IsPrimary) line?.TargetTo!.Position = pointer.Position;
    }

    /// <summary>Links the sockets. If the line is dropped on the socket where it started, the drag is cancelled.</summary>
    public void OnDrop(PointerEvent pointer)
    {
        if (pointer is not { IsPrimary: true, Dragged.IsAlive: true }) return;

        var start = pointer.Dragged.GetComponent<Socket>();
        if (start is not null && start != this) TryConnect((start.Node, start.Field));
    }

    public void OnEndDrag(PointerEvent pointer)
    {
        if (!pointer.IsPrimary || line is null) return;
        DestroyLater(line.SceneObject);
        line = null;
    }
}
