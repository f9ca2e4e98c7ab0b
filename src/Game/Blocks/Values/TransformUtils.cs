using Rollendra.Engine.Graphics;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Blocks;

/// <summary>Finds the text form in which an attribute's value is stored.</summary>
public static class TransformUtils
{
    private static readonly Dictionary<Type, ITransformAttribute?> transformsByType = new()
    {
        [typeof(bool)] = new BoolTransform(),
        [typeof(float)] = new FloatTransform(),
        [typeof(int)] = new IntTransform(),
        [typeof(Color)] = new ColorTransform(),
        [typeof(Color[])] = new ColorsTransform(),
        [typeof(string)] = new StringTransform(),
        [typeof(Vector2)] = new Vector2Transform(),
        [typeof(Vector3)] = new Vector3Transform(),
        [typeof(DualRange)] = new DualRangeTransform(),
        [typeof(Vector4)] = new Vector4Transform(),
        [typeof(SceneObject)] = new GameObjectTransform(),
        [typeof(SceneObject[])] = new GameObjectsTransform(),
        [typeof(BezierCurve)] = new BezierCurveTransform(),
        [typeof(IEnumerable<int>)] = new PlayerPositionsTransform(),
        [typeof(List<bool[,]>)] = new BoolGridTransform(),
        [typeof(Options)] = new OptionsTransform(),
        [typeof(AdapterBindings)] = new AdapterTransform(),
        [typeof(ConnectorFragment.Connectors)] = new ConnectorsTransform(),
        [typeof(FloatRange)] = new RangeTransform(),
        [typeof(Vector3[])] = new Vector3Base64Transform(),
        [typeof(Script)] = new ScriptTransform(),
        [typeof(Material)] = new MaterialTransform(),
    };

    /// <summary>The text form of a type. The type has to match exactly: a list of integers isn't found as a sequence of integers.</summary>
    public static ITransformAttribute GetTransform(Type type) =>
        Find(type) ?? throw new NotSupportedException($"Attribute of type [{type.FullName}] is not supported.");

    /// <summary>Whether a block can store a value of this type.</summary>
    public static bool IsSupported(Type type) => Find(type) is not null;

    private static ITransformAttribute? Find(Type type)
    {
        if (transformsByType.TryGetValue(type, out var transform)) return transform;
        return transformsByType[type] = type switch
        {
            _ when typeof(Component).IsAssignableFrom(type) => new ComponentTransform(type),
            _ when typeof(ITrigger).IsAssignableFrom(type) => new TriggerTransform(type),
            { IsEnum: true } => new EmumTransform(type),
            _ => null,
        };
    }
}
