using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>The panel of one node. It is filled once, asks the canvas for changes, and draws the lines that leave it.</summary>
public sealed class NodeUi : Component, IView, IPointerClickHandler, IBeginDragHandler, IDragHandler
{
    public const float Radius = 16;

    private const float Narrowest = 272;
    private const float Widest = 400;
    private const float ValueHeight = 72;
    private const float SwitchWidth = 48;

    private readonly Dictionary<NodeField, Socket> inputMap = [];
    private readonly Dictionary<NodeField, Socket> outputMap = [];
    private NodeHeader header = null!;
    private Node node = null!;
    private Socket? leftTriggerSocketUi;
    private Socket? rightTriggerSocketUi;
    private Vector3 positionOffset;

    /// <summary>No field stands for a node's main run socket.</summary>
    public delegate void OnConnected(Node fromNode, NodeField? fromField, Node toNode, NodeField? toField);

    public event OnConnected? OnConnect;

    public event OnConnected? OnDisconnect;

    public event Action? OnDeleteNode;

    public event Action? OnSelectNode;

    /// <summary>The node has got another name or kind.</summary>
    public event Action? OnRelabel;

    public void Show(Node shown)
    {
        node = shown;
        this.Rect().AnchoredPosition = node.Position;
        header.Show(node, alone: node.Inputs.Count + node.Outputs.Count + node.Runs.Count == 0);
        if (node.Type is NodeType.Attribute or NodeType.Value) SetupValue();
        else SetupAction();
    }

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
        this.At(Corner.Center, 0, 0, 0, 0).Backed(Style.Work1, Radius).Holds(header = View<NodeHeader>());
        header.OnRenamed += () => OnRelabel?.Invoke();
        SceneObject.AddComponent<Sticker>();
        var body = GetComponent<Shape>()!.Stroked(Style.Work3, Style.WorkStroke);
        body.Lip = Style.WorkLipHeight;
        body.LipColor = Color.Black;
    }

    private void SetupAction()
    {
        if (node.Type != NodeType.Trigger) leftTriggerSocketUi = AddMainSocket(SocketType.Input);
        rightTriggerSocketUi = AddMainSocket(SocketType.Output);
        var inputs = AddRows(node.Inputs, SocketType.Input);
        var outputs = AddRows([.. node.Outputs, .. node.Runs], SocketType.Output);
        var rows = Math.Max(inputs.Count, outputs.Count);
        var widths = Enumerable.Range(0, rows).Select(i => WidthOf(inputs, i) + Space.Medium + WidthOf(outputs, i));
        Resize(widths.DefaultIfEmpty().Max(), rows > 0 ? rows * PropertyConnectionUi.Height + Space.Small : 0);

        static float WidthOf(List<PropertyConnectionUi> side, int row) => row < side.Count ? side[row].WantedWidth : 0;
    }

    private void SetupValue()
    {
        var valueEditor = View<ValueEditor>();
        valueEditor.CreateField((IConstant)node.Instance);
        var attributeSwitchButton = WorkKey(GoogleIcons.swap_horiz).Named("Switch").Square(SwitchWidth, 40).Does(SwitchKind);
        var margins = new Padding(Space.Small, 0, Space.Wide, 0);
        this.Holds(Row(gap: Space.Small, valueEditor.Stretching(), attributeSwitchButton).Padded(margins).AcrossBottom(0, ValueHeight));
        Pin(MakeSocket(node.Outputs[0], SocketType.Output), NodeHeader.Height + ValueHeight / 2);
        Resize(Space.Small + valueEditor.WantedWidth + Space.Small + SwitchWidth + Space.Wide, ValueHeight);
    }

    private void SwitchKind()
    {
        node.Type = node.Type == NodeType.Attribute ? NodeType.Value : NodeType.Attribute;
        header.Repaint();
        OnRelabel?.Invoke();
    }

    /// <summary>A long name is cut; the body gets what it needs.</summary>
    private void Resize(float bodyWidth, float bodyHeight) => this.Rect().SizeDelta = new Vector2(
        MathF.Ceiling(MathF.Max(bodyWidth, Math.Clamp(header.WantedWidth, Narrowest, Widest)) / 4) * 4,
        NodeHeader.Height + bodyHeight);

    private Socket AddMainSocket(SocketType type) => Pin(MakeSocket(null, type), NodeHeader.Height / 2);

    private Socket Pin(Socket socket, float belowTop)
    {
        var rect = this.Add(socket).Rect();
        rect.AnchorMin = socket.socketType == SocketType.Input ? Corner.TopLeft : Corner.TopRight;
        rect.AnchorMax = rect.AnchorMin;
        rect.AnchoredPosition = new Vector2(0, -belowTop);
        return socket;
    }

    private List<PropertyConnectionUi> AddRows(IReadOnlyList<NodeField> fields, SocketType type) =>
    [
        .. fields.Select((field, i) => this.Add(PropertyConnectionUi.Create(MakeSocket(field, type)))
            .Across(NodeHeader.Height + Space.Tiny + i * PropertyConnectionUi.Height, PropertyConnectionUi.Height)),
    ];

    private Socket MakeSocket(NodeField? field, SocketType type)
    {
        var socket = Socket.Create(node, field, type);
        if (field is not null) (type == SocketType.Input ? inputMap : outputMap)[field] = socket;

        // The row of a side path asks as an input does; the canvas turns that round.
        var isSource = type == SocketType.Output && !node.Runs.Contains(field);
        socket.OnTryConnect += other =>
        {
            if (isSource) OnConnect?.Invoke(node, field, other.Node, other.Field);
            else OnConnect?.Invoke(other.Node, other.Field, node, field);
        };
        return socket;
    }

    /// <summary>A file may run into a trigger or through a value; these get a run socket only then.</summary>
    private void DrawRun(NodeField? field, NodeUi target, Color color)
    {
        var from = field is null ? rightTriggerSocketUi ??= AddMainSocket(SocketType.Output) : outputMap[field];
        var line = Draw(from, target.leftTriggerSocketUi ??= target.AddMainSocket(SocketType.Input), isRun: true);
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
