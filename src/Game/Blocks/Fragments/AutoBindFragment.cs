using System.Reflection;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Lets level authors edit ordinary components. Members marked with <see cref="BuilderFieldAttribute"/> become attributes of the block
/// (properties) or trigger inputs (methods). Methods marked with <see cref="BuilderActionAttribute"/> become buttons.
/// </summary>
public class AutoBindFragment : BlockFragment
{
    private const int PathResolution = 30;
    private const int CirclePointsPerUnit = 32;
    private const int MaxCirclePoints = 4096;

    /// <summary>The fragment's name. It must not change, since it is in every stored level.</summary>
    public string id = "";

    /// <summary>Components whose [BuilderField] and [BuilderAction] members are added when the fragment wakes.</summary>
    public Component[] components = [];

    private readonly List<IBlockAttribute> attributes = [];
    private readonly List<BlockAction> actions = [];
    private readonly List<(IBlockAttribute Attribute, string Color)> drawCurves = [];
    private readonly Dictionary<MethodInfo, DrawStuff> drawCache = [];

    public override string Name => id;
    public override IEnumerable<IBlockAttribute> Attributes => attributes;
    public override IEnumerable<BlockAction> Actions => actions;

    protected override void Awake()
    {
        foreach (var component in components) Sync(component);
    }

    /// <summary>Adds an attribute, trigger input or button for each [BuilderField] and [BuilderAction] member of the component.</summary>
    public void Sync(Component component)
    {
        var members = BoundMembers.Of(component.GetType());
        foreach (var (method, name) in members.Triggers)
        {
            var invoke = method.CreateDelegate<Action>(component);
            // trigger() creates the input, and sync() registers it for loading and saving.
            var input = trigger(_ => invoke(), name);
            sync(input);
            attributes.Add(input);
        }

        foreach (var (property, name, modifier, parameters, drawPath) in members.Properties)
        {
            // Also calls sync().
            var attribute = CreateAttributeFromProperty(name, property, component, modifier, parameters);
            attributes.Add(attribute);
            if (drawPath != null) drawCurves.Add((attribute, drawPath.Color));
        }

        foreach (var method in members.Actions) actions.Add(new BlockAction(method.Name, method.CreateDelegate<Action>(component)));
    }

    /// <summary>In the level editor, draws the properties marked with [DrawPath] and the results of methods marked with [Draw].</summary>
    public override void OnBuild(bool isBuilder)
    {
        if (!isBuilder) return;
        foreach (var (attribute, color) in drawCurves)
        {
            var line = SceneObject.AddComponent<BuilderRenderPath>();
            line.Color = Extensions.hexToColor(color);
            line.Path = GetPath(attribute.Value);
            attribute.OnObjectValueChanged += value => line.Path = GetPath(value);
        }

        foreach (var component in components) AddDrawings(component);
    }

    private void AddDrawings(Component component)
    {
        foreach (var (method, mode) in BoundMembers.Of(component.GetType()).Drawings)
        {
            if (!drawCache.TryGetValue(method, out var drawer)) drawCache[method] = drawer = SceneObject.AddComponent<DrawStuff>();
            drawer.Setup(method.CreateDelegate<Func<GizmoData?>>(component), mode);
        }
    }

    private static Vector3[] GetPath(object? value) => value switch
    {
        BezierCurve curve => curve.ApproximatePoints(PathResolution, false),
        float radius => GetCircle(radius),
        _ => [],
    };

    /// <summary>A horizontal circle. The larger it is, the more points it has.</summary>
    private static Vector3[] GetCircle(float radius)
    {
        var points = new Vector3[Math.Clamp((int)(radius * CirclePointsPerUnit), 0, MaxCirclePoints)];
        for (var i = 0; i < points.Length; i++)
        {
            var angle = MathF.Tau * i / points.Length;
            points[i] = new Vector3(MathF.Cos(angle), 0, MathF.Sin(angle)) * radius;
        }

        return points;
    }

    /// <summary>Returns a function that adds a component to a block, with a fragment for editing its [BuilderField] members.</summary>
    public static Func<SceneObject, Component> FromDynamic<T>(string id) where T : Component, new() => block =>
    {
        var component = block.AddComponent<T>();
        var fragment = block.AddComponent<AutoBindFragment>();
        fragment.id = id;
        fragment.Sync(component);
        return component;
    };
}
