/*
 * Chooses the converter for an attribute by the type of its value. A lookup first tries a table
 * that is filled in advance with exact types, and then tests whether the type is a component, a
 * trigger or an enum. The outcome is added to the table, so each type is examined once.
 * GetTransform and IsSupported share this lookup and differ only in how they report a type without
 * a converter.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Blocks;

/// <summary>Finds the converter between an attribute's value and its stored text.</summary>
public static class TransformUtils
{
    /// <summary>
    /// One converter instance serves all values of its type, so it must take everything about a
    /// single value from its arguments. A null entry marks a type that was examined and has no
    /// converter.
    /// </summary>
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

    /// <summary>
    /// Returns the type's converter. All components, triggers and enums have one. Other types must match exactly: int[] has none, although
    /// IEnumerable&lt;int&gt; has one.
    /// </summary>
    public static ITransformAttribute GetTransform(Type type) =>
        GetOrCreate(type) ?? throw new NotSupportedException($"Attribute of type [{type.FullName}] is not supported.");

    /// <summary>Whether a block can store a value of this type.</summary>
    public static bool IsSupported(Type type) => GetOrCreate(type) is not null;

    private static ITransformAttribute? GetOrCreate(Type type)
    {
        // Tests for the key, not for a non-null converter, so that unsupported types are answered
        // from the table too.
        if (transformsByType.TryGetValue(type, out var cached)) return cached;
        // Stores the result even if it's null. For example, bool? isn't the same type as bool and
        // matches no case, so IsSupported returns false and GetTransform throws.
        return transformsByType[type] = type switch
        {
            _ when typeof(Component).IsAssignableFrom(type) => new ComponentTransform(type),
            _ when typeof(ITrigger).IsAssignableFrom(type) => new TriggerTransform(type),
            { IsEnum: true } => new EmumTransform(type),
            _ => null,
        };
    }
}
