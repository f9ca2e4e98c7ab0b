namespace Rollendra.Game.Scripting.Nodes;

/// <summary>A fixed value; as an attribute node each block can have its own.</summary>
public sealed class GetAttribute<T> : NodeBase, IConstant
{
    private T? attributeValue;

    [Output] public T? value;

    /// <summary>A track piece makes its collider anew whenever it is built; the new one stands in for the one that was chosen.</summary>
    public T? AttributeValue
    {
        get => attributeValue is Component { IsAlive: false, SceneObject: { IsAlive: true } block }
            && block.GetComponent(typeof(T)) is T successor ? successor : attributeValue;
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

/// <summary>Hands on what is written to it, or its default when that is empty.</summary>
public sealed class Property<T> : NodeBase
{
    [Input] public T? Default;
    [Input] public T? Write;
    [Output] public T? Read;

    public override void Run() => Read = Write is null or EngineObject { IsAlive: false } ? Default : Write;
}
