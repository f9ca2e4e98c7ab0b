using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>The panel of a node. It also draws the links that start at the node, and raises events when the user edits the graph.</summary>
public sealed class NodeUi : Component, IView, IPointerClickHandler, IBeginDragHandler, IDragHandler
{
    public const float Radius = 16;

    private const float MinWidth = 272;
    private const float MaxWidth = 480;
    private const float ValueHeight = 72;
    private const float SwitchWidth = 48;
    private const float SwitchHeight = 40;

    /// <summary>Widths are rounded up to a multiple of this.</summary>
    private const float WidthStep = 4;

    private static readonly Color branchColor = new(0, 1, 0);

    private readonly Dictionary<NodeField, Socket> inputMap = [];
    private readonly Dictionary<NodeField, Socket> outputMap = [];
    private NodeHeader header = null!;
    private Node node = null!;

    /// <summary>The main run sockets in the header. Constants usually have none, and triggers only the right one.</summary>
    private TriggerSocketUi? leftTriggerSocketUi;
    private TriggerSocketUi? rightTriggerSocketUi;
    private Vector3 positionOffset;
    private Vector2 bodySize;

    /// <summary>Handles a link between two sockets. A field is null if the link starts or ends at a main run socket.</summary>
    public delegate void OnConnected(Node fromNode, NodeField? fromField, Node toNode, NodeField? toField);

    public event OnConnected? OnConnect;

    public event OnConnected? OnDisconnect;

    public event Action? OnDeleteNode;

    public event Action? OnSelectNode;

    /// <summary>Raised after the name or type of the node has changed.</summary>
    public event Action? OnRelabel;

    public void Show(Node newNode)
    {
        node = newNode;
        this.Rect().AnchoredPosition = node.Position;
        header.Show(node, hasBody: node.Inputs.Count + node.Outputs.Count + node.Runs.Count > 0);
        if (node.Type is NodeType.Attribute or NodeType.Value) SetupValue(node);
        else SetupAction(node);
    }

    /// <summary>Shows a trigger or action, with its inputs on the left and its outputs and branches on the right.</summary>
    public void SetupAction(Node newNode)
    {
        node = newNode;
        if (node.Type != NodeType.Trigger) leftTriggerSocketUi = AddMainRunSocket(SocketType.Input);
        rightTriggerSocketUi = AddMainRunSocket(SocketType.Output);
        var left = node.Inputs.Select(AddInput).ToList();
        var right = node.Outputs.Select(AddOutput).ToList();
        right.AddRange(node.Runs.Select(AddBranch));
        StackRows(left);
        StackRows(right);

        var rows = Math.Max(left.Count, right.Count);
        var width = 0f;
        for (var i = 0; i < rows; i++) width = MathF.Max(width, WidthOf(left, i) + Space.Medium + WidthOf(right, i));
        bodySize = new Vector2(width, rows > 0 ? rows * PropertyConnectionUi.Height + Space.Small : 0);
        Resize();

        static void StackRows(List<PropertyConnectionUi> side)
        {
            for (var i = 0; i < side.Count; i++)
                side[i].AcrossTop(NodeHeader.Height + Space.Tiny + i * PropertyConnectionUi.Height, PropertyConnectionUi.Height);
        }

        static float WidthOf(List<PropertyConnectionUi> side, int row) => row < side.Count ? side[row].WantedWidth : 0;
    }

    /// <summary>Shows a constant (a node of type Value or Attribute), with a control for its value and an output socket.</summary>
    public void SetupValue(Node newNode)
    {
        node = newNode;
        var valueEditor = View<ValueEditor>();
        valueEditor.CreateField((IConstant)node.Instance);
        var switchButton = EditorButton(GoogleIcons.swap_horiz).Named("Switch").SizedForIcon(SwitchWidth, SwitchHeight)
            .WithTooltip("One value for all blocks, or one for each").WhenClicked(SwitchType);
        var row = Row(gap: Space.Small, valueEditor.Stretching(), switchButton);
        row.Padded(new Padding(Space.Small, 0, Space.Wide, 0)).AcrossBottom(0, ValueHeight);
        this.Holds(row);

        var outputSocket = AddToEdge(Socket.Create<PropertySocketUi>(isRun: false), SocketType.Output, NodeHeader.Height + ValueHeight / 2);
        CreateOutputSocket(node, node.Outputs[0], outputSocket);
        bodySize = new Vector2(Space.Small + valueEditor.WantedWidth + Space.Small + SwitchWidth + Space.Wide, ValueHeight);
        Resize();
    }

    /// <summary>Creates the row of an output. The caller has to position it.</summary>
    public PropertyConnectionUi CrateOutput(Node owner, NodeField field, Transform parent)
    {
        var row = parent.Add(PropertyConnectionUi.Create(field, SocketType.Output, isRun: false));
        CreateOutputSocket(owner, field, row.socketUi);
        return row;
    }

    public void CreateOutputSocket(Node owner, NodeField field, Socket socket) =>
        outputMap[field] = Bind(socket, owner, field, isSource: true);

    /// <summary>Draws the lines of all links that start at this node.</summary>
    /// <param name="nodeMap">The panels of all nodes.</param>
    public void ConnectNodes(IReadOnlyDictionary<Node, NodeUi> nodeMap)
    {
        if (node.NextRunNode is { } next) DrawRunLink(branch: null, nodeMap[next], NodeHeader.TriggerColor);
        foreach (var link in node.Outgoing)
        {
            var line = Draw(outputMap[link.FromField], nodeMap[link.ToNode].inputMap[link.ToField], isRun: false);
            line.OnDelete += () => OnDisconnect?.Invoke(node, link.FromField, link.ToNode, link.ToField);
            if (link.Convertor is null) continue;
            line.BackgroundColor = NodeHeader.Yellow;
            line.ForegroundColor = Color.Black;
            line.Label = $"{link.FromField.Type.GetSimpleAliasName()}\nto\n{link.ToField.Type.GetSimpleAliasName()}";
        }

        foreach (var link in node.AdditionalRunNodes) DrawRunLink(link.Field, nodeMap[link.OtherNode], branchColor);
    }

    /// <summary>A click selects the node. If it's on the name, it also starts editing the name. A double click deletes the node.</summary>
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
        this.At(Corner.Center, 0, 0, 0, 0).WithBackground(Style.Editor1, Radius).Holds(header = View<NodeHeader>());
        header.OnTyped += Resize;
        header.OnRenamed += () => OnRelabel?.Invoke();
        SceneObject.AddComponent<Sticker>();
        var body = GetComponent<Shape>()!.Stroked(Style.Editor3, Style.EditorStroke);
        body.Lip = Style.EditorLipHeight;
        body.LipColor = Color.Black;
    }

    private void SwitchType()
    {
        node.Type = node.Type == NodeType.Attribute ? NodeType.Value : NodeType.Attribute;
        header.Repaint();
        OnRelabel?.Invoke();
    }

    /// <summary>Fits the size of the panel to its content. Only the name may be cut off if it's too long.</summary>
    private void Resize()
    {
        var headerWidth = Math.Clamp(header.WantedWidth, MinWidth, MaxWidth);
        var width = MathF.Max(bodySize.x, headerWidth);
        this.Rect().SizeDelta = new Vector2(MathF.Ceiling(width / WidthStep) * WidthStep, NodeHeader.Height + bodySize.y);
    }

    private TriggerSocketUi AddMainRunSocket(SocketType type)
    {
        var socket = AddToEdge(Socket.Create<TriggerSocketUi>(isRun: true), type, NodeHeader.Height / 2);
        Bind(socket, node, null, isSource: type == SocketType.Output);
        return socket;
    }

    private T AddToEdge<T>(T socket, SocketType type, float distanceFromTop) where T : Socket
    {
        var rect = this.Add(socket).Rect();
        rect.AnchorMin = Corner.Top;
        socket.SetType(type);
        rect.AnchoredPosition = new Vector2(0, -distanceFromTop);
        return socket;
    }

    private PropertyConnectionUi AddInput(NodeField field)
    {
        var row = this.Add(PropertyConnectionUi.Create(field, SocketType.Input, isRun: false));
        inputMap[field] = Bind(row.socketUi, node, field, isSource: false);
        return row;
    }

    private PropertyConnectionUi AddOutput(NodeField field) => CrateOutput(node, field, Transform);

    /// <summary>Adds the run socket of a branch.</summary>
    private PropertyConnectionUi AddBranch(NodeField field)
    {
        var row = this.Add(PropertyConnectionUi.Create(field, SocketType.Output, isRun: true));

        // Run links are accepted in both directions, so it doesn't matter that OnConnect gets this socket as the end of the link.
        outputMap[field] = Bind(row.socketUi, node, field, isSource: false);
        return row;
    }

    /// <summary>Assigns a socket to a node, and raises <see cref="OnConnect"/> when a line is dropped on the socket.</summary>
    /// <param name="isSource">Whether OnConnect gets this socket as the start of the link, and not as its end.</param>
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

    /// <param name="branch">The run socket where a branch starts. Null for the link to the next node.</param>
    private void DrawRunLink(NodeField? branch, NodeUi target, Color color)
    {
        // Files can contain run links from constants and to triggers. Their panels don't have main run sockets for these links yet.
        var from = branch is null ? rightTriggerSocketUi ??= AddMainRunSocket(SocketType.Output) : outputMap[branch];
        var to = target.leftTriggerSocketUi ??= target.AddMainRunSocket(SocketType.Input);
        var line = Draw(from, to, isRun: true);
        line.BackgroundColor = color;
        line.OnDelete += () => OnDisconnect?.Invoke(node, branch, target.node, null);
    }

    private ConnectionLineUi Draw(Socket from, Socket to, bool isRun)
    {
        var line = Transform.Parent!.Add(ConnectionLineUi.Create(isRun, takesClicks: true));
        line.TargetFrom = from.Transform;
        line.TargetTo = to.Transform;
        return line;
    }
}
