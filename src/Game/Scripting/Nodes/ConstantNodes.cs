namespace Rollendra.Game.Scripting.Nodes;

/// <summary>A constant. It's used by nodes of the types <see cref="NodeType.Attribute"/> and <see cref="NodeType.Value"/>.</summary>
public sealed class GetAttribute<T> : NodeBase, IConstant
{
    private T? attributeValue;

    [Output] public T? value;

    /// <summary>
    /// If the value is a destroyed component, returns the current component of that type on the same object. For example, track pieces
    /// replace their collider whenever they are rebuilt.
    /// </summary>
    public T? AttributeValue
    {
        get
        {
            if (attributeValue is not Component { IsAlive: false, SceneObject: { IsAlive: true } block }) return attributeValue;
            return block.GetComponent(typeof(T)) is T replacement ? replacement : attributeValue;
        }
        set => attributeValue = value;
    }

    Type IConstant.ValueType => typeof(T);

    object? IConstant.Value
    {
        get => attributeValue;
        set => attributeValue = (T?)value;
    }

    public override void Run() => value = AttributeValue;
}

/// <summary>Returns Write, or Default if Write is null or a destroyed object.</summary>
public sealed class Property<T> : NodeBase
{
    [Input] public T? Default;
    [Input] public T? Write;
    [Output] public T? Read;

    public override void Run()
    {
        var isEmpty = Write is null or EngineObject { IsAlive: false };
        Read = isEmpty ? Default : Write;
    }
}
