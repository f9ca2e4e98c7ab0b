namespace Rollendra.Game.Scripting.Nodes;

/// <summary>A fixed value. If it's an attribute node, each block can have a value of its own.</summary>
public sealed class GetAttribute<T> : NodeBase, IConstant
{
    private T? attributeValue;

    [Output] public T? value;

    /// <summary>A track piece replaces its collider whenever it's rebuilt. The new one then takes the place of the chosen one.</summary>
    public T? AttributeValue
    {
        get
        {
            if (attributeValue is not Component { IsAlive: false, SceneObject: { IsAlive: true } block }) return attributeValue;
            return block.GetComponent(typeof(T)) is T successor ? successor : attributeValue;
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

/// <summary>Passes on the value at Write, or the one at Default if Write is empty.</summary>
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
