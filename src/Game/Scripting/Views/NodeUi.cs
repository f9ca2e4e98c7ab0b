using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>The panel of one node. It's filled once, raises events for the author's edits, and draws the node's outgoing lines.</summary>
public sealed class NodeUi : Component, IView, IPointerClickHandler, IBeginDragHandler, IDragHandler
{
    public const float Radius = 16;

    private const float MinWidth = 272;
    private const float MaxWidth = 480;
    private const float ValueHeight = 72;
    private const float SwitchWidth = 48;

    /// <summary>Widths are rounded up to a multiple of this.</summary>
    private const float WidthStep = 4;

    private readonly Dictionary<NodeField, Socket> inputMap = [];
    private readonly Dictionary<NodeField, Socket> outputMap = [];
    private NodeHeader header = null!;
    private Node node = null!;
    private TriggerSocketUi? leftTriggerSocketUi;
    private TriggerSocketUi? rightTriggerSocketUi;
    private Vector3 positionOffset;
    private Vector2 bodySize;

    /// <summary>If a field is null, the node's main run socket is meant.</summary>
    public delegate void OnConnected(Node fromNode, NodeField? fromField, Node toNode, NodeField? toField);

    public event OnConnected? OnConnect;

    public event OnConnected? OnDisconnect;

    public event Action? OnDeleteNode;

    public event Action? OnSelectNode;

    /// <summary>The node has got another name or kind.</summary>
    public event Action? OnRelabel;

    public void Show(Node newNode)
    {
        node = newNode;
        this.Rect().AnchoredPosition = node.Position;
        header.Show(node, alone: node.Inputs.Count + node.Outputs.Count + node.Runs.Count == 0);
        if (node.Type is NodeType.Attribute or NodeType.Value) SetupValue(node);
        else SetupAction(node);
    }

    /// <summary>Shows a node that does something, with its inputs on the left and its outputs and side paths on the right.</summary>
    public void SetupAction(Node newNode)
    {
        node = newNode;
        if (node.Type != NodeType.Trigger) leftTriggerSocketUi = AddMainSocket(SocketType.Input);
        rightTriggerSocketUi = AddMainSocket(SocketType.Output);
        var left = node.Inputs.Select(AddInput).ToList();
        var right = node.Outputs.Select(field => CrateOutput(node, field, Transform)).ToList();
        right.AddRange(node.Runs.Select(AddSidePath));
        PlaceBelowEachOther(left);
        PlaceBelowEachOther(right);

        var rows = Math.Max(left.Count, right.Count);
        var width = 0f;
        for (var i = 0; i < rows; i++) width = MathF.Max(width, WidthOf(left, i) + Space.Medium + WidthOf(right, i));
        bodySize = new Vector2(width, rows > 0 ? rows * PropertyConnectionUi.Height + Space.Small : 0);
        Resize();

        static void PlaceBelowEachOther(List<PropertyConnectionUi> side)
        {
            for (var i = 0; i < side.Count; i++)
                side[i].AcrossTop(NodeHeader.Height + Space.Tiny + i * PropertyConnectionUi.Height, PropertyConnectionUi.Height);
        }

        static float WidthOf(List<PropertyConnectionUi> side, int row) => row < side.Count ? side[row].WantedWidth : 0;
    }

    /// <summary>Shows a constant, with a control for its value and a single socket.</summary>
    public void SetupValue(Node newNode)
    {
        node = newNode;
        var valueEditor = View<ValueEditor>();
        valueEditor.CreateField((IConstant)node.Instance);
        var attributeSwitchButton = WorkButton(GoogleIcons.swap_horiz).Named("Switch").SizedForIcon(SwitchWidth, 40)
            .WithTooltip("One value for all blocks, or one for each").WhenClicked(SwitchKind);
        var margins = new Padding(Space.Small, 0, Space.Wide, 0);
        this.Holds(Row(gap: Space.Small, valueEditor.Stretching(), attributeSwitchButton).Padded(margins).AcrossBottom(0, ValueHeight));
        var attributeSocket = Pin(Socket.Create<PropertySocketUi>(isRun: false), SocketType.Output, NodeHeader.Height + ValueHeight / 2);
        CreateOutputSocket(node, node.Outputs[0], attributeSocket);
        bodySize = new Vector2(Space.Small + valueEditor.WantedWidth + Space.Small + SwitchWidth + Space.Wide, ValueHeight);
        Resize();
    }

    /// <summary>Makes the row of an output. The caller has to position it.</summary>
    public PropertyConnectionUi CrateOutput(Node owner, NodeField field, Transform parent)
    {
        var row = parent.Add(PropertyConnectionUi.Create(field, SocketType.Output, isRun: false));
        CreateOutputSocket(owner, field, row.socketUi);
        return row;
    }

    public void CreateOutputSocket(Node owner, NodeField field, Socket socket) =>
        outputMap[field] = Bind(socket, owner, field, isSource: true);

    /// <summary>Draws all links that begin at this node.</summary>
    /// <param name="nodeMap">The panels of all nodes.</param>
    public void ConnectNodes(IReadOnlyDictionary<Node, NodeUi> nodeMap)
    {
        if (node.NextRunNode is { } next) DrawRun(null, nodeMap[next], NodeHeader.TriggerColor);
        foreach (var link in node.Outgoing)
        {
            var line = Draw(outputMap[link.FromField], nodeMap[link.ToNode].inputMap[link.ToField], isRun: false);
            line.OnDelete += () => OnDisconnect?.Invoke(node, link.FromField, link.ToNode, link.ToField);
            if (link.Convertor is null) continue;
            line.BackgroundColor = NodeHeader.Yellow;
            line.ForegroundColor = Color.Black;
            line.Label = $"{link.FromField.Type.GetSimpleAliasName()}\nto\n{link.ToField.Type.GetSimpleAliasName()}";
        }

        foreach (var link in node.AdditionalRunNodes) DrawRun(link.Field, nodeMap[link.OtherNode], new Color(0, 1, 0));
    }

    /// <summary>A click selects the node; on the name it also begins to rename it. A double click deletes the node.</summary>
    public void OnPointerClick(PointerEvent pointer)
    {
        if (!pointer.IsPrimary) return;
        if (pointer.ClickCount == 2)
        {
            OnDeleteNode?.Invoke();
            return;
        }

        if (header.IsNameAt(pointer.Position)) header.Rename();
        OnSelectNode?.Invoke();
    }

    public void OnBeginDrag(PointerEvent pointer) => positionOffset = (Vector3)pointer.PressPosition - Transform.Position;

    public void OnDrag(PointerEvent pointer)
    {
        if (!pointer.IsPrimary) return;
        Transform.Position = (Vector3)pointer.Position - positionOffset;
        node.Position = Transform.LocalPosition;
    }

    void IView.Build()
    {
        this.At(Corner.Center, 0, 0, 0, 0).WithBackground(Style.Work1, Radius).Holds(header = View<NodeHeader>());
        header.OnTyped += Resize;
        header.OnRenamed += () => OnRelabel?.Invoke();
        SceneObject.AddComponent<Sticker>();
        var body = GetComponent<Shape>()!.Stroked(Style.Work3, Style.WorkStroke);
        body.Lip = Style.WorkLipHeight;
        body.LipColor = Color.Black;
    }

    private void SwitchKind()
    {
        node.Type = node.Type == NodeType.Attribute ? NodeType.Value : NodeType.Attribute;
        header.Repaint();
        OnRelabel?.Invoke();
    }

    /// <summary>The panel always has room for the body, but a name that is too long is cut off.</summary>
    private void Resize()
    {
        var headerWidth = Math.Clamp(header.WantedWidth, MinWidth, MaxWidth);
        var width = MathF.Max(bodySize.x, headerWidth);
        this.Rect().SizeDelta = new Vector2(MathF.Ceiling(width / WidthStep) * WidthStep, NodeHeader.Height + bodySize.y);
    }

    private TriggerSocketUi AddMainSocket(SocketType type)
    {
        var socket = Pin(Socket.Create<TriggerSocketUi>(isRun: true), type, NodeHeader.Height / 2);
        Bind(socket, node, null, isSource: type == SocketType.Output);
        return socket;
    }

    private T Pin<T>(T socket, SocketType type, float belowTop) where T : Socket
    {
        var rect = this.Add(socket).Rect();
        rect.AnchorMin = Corner.Top;
        socket.SetType(type);
        rect.AnchoredPosition = new Vector2(0, -belowTop);
        return socket;
    }

    private PropertyConnectionUi AddInput(NodeField field)
    {
        var row = this.Add(PropertyConnectionUi.Create(field, SocketType.Input, isRun: false));
        inputMap[field] = Bind(row.socketUi, node, field, isSource: false);
        return row;
    }

    /// <summary>The socket reports its own node as the link's target, as inputs do. GraphEditorUi then swaps source and target.</summary>
    private PropertyConnectionUi AddSidePath(NodeField field)
    {
        var row = this.Add(PropertyConnectionUi.Create(field, SocketType.Output, isRun: true));
        outputMap[field] = Bind(row.socketUi, node, field, isSource: false);
        return row;
    }

    /// <summary>Prepares a socket for the lines that are dragged to it.</summary>
    /// <param name="isSource">Whether a line that is dropped on the socket becomes a link that starts at this node.</param>
    private Socket Bind(Socket socket, Node owner, NodeField? field, bool isSource)
    {
        socket.Node = owner;
        socket.Field = field;
        socket.OnTryConnect += other =>
        {
            if (isSource) OnConnect?.Invoke(owner, field, other.Node, other.Field);
            else OnConnect?.Invoke(other.Node, other.Field, owner, field);
        };
        return socket;
    }

    /// <summary>Triggers usually have no run input, and values no run sockets. If a file has such links, the sockets are added.</summary>
    private void DrawRun(NodeField? field, NodeUi target, Color color)
    {
        var from = field is null ? rightTriggerSocketUi ??= AddMainSocket(SocketType.Output) : outputMap[field];
        var to = target.leftTriggerSocketUi ??= target.AddMainSocket(SocketType.Input);
        var line = Draw(from, to, isRun: true);
        line.BackgroundColor = color;
        line.OnDelete += () => OnDisconnect?.Invoke(node, field, target.node, null);
    }

    private ConnectionLineUi Draw(Socket from, Socket to, bool isRun)
    {
        var line = Transform.Parent!.Add(ConnectionLineUi.Create(isRun, takesClicks: true));
        line.TargetFrom = from.Transform;
        line.TargetTo = to.Transform;
        return line;
    }
}
