using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>
/// Returns the block that has the script. The output can also be linked to an input for a component: a convertor then finds it.
/// </summary>
public sealed class CurrentObject : NodeBase
{
    [Context] public GraphContext? graphContext;
    [Output] public SceneObject? gameObject;

    public override void Run() => gameObject = Require(graphContext).HostObject;
}

/// <summary>Sets the parent of an object. Without a parent, the object becomes independent.</summary>
public sealed class SetParent : NodeBase
{
    [Input] public Transform? transform;
    [Input] public Transform? parent;
    [Input] public bool worldPositionStays = true;

    public override void Run()
    {
        var child = Require(transform);
        if (ReferenceEquals(child.Parent, parent)) return;

        ScriptedObjects.SetParent(child, parent, worldPositionStays, Runtime);
    }
}

/// <summary>Copies an object with its children. The copy has no parent and runs no script. It counts towards the level's budget.</summary>
public sealed class Clone : NodeBase
{
    [Input] public SceneObject? toClone;
    [Output] public SceneObject? instance;

    public override void Run() => instance = ScriptedObjects.Copy(Require(toClone), Require(Runtime));
}

/// <summary>Creates a white light at the origin. To move it, link the result to the transform input of another node.</summary>
public sealed class CreateLight : NodeBase
{
    [Input] public LightType type;
    [Input] public float range;
    [Output] public Light? result;

    public override void Run() => result = ScriptedObjects.MakeLight(type, range, Require(Runtime));
}

/// <summary>Adds a component to the script's block, such as an audio source. Adds another one each time it runs.</summary>
public sealed class AddComponent<T> : NodeBase where T : Component
{
    [Context] public GraphContext? context;
    [Output] public T? component;

    public override void Run() => component = (T)ScriptedObjects.AddComponent(Require(context).HostObject, typeof(T), Require(Runtime));
}

/// <summary>Returns the first component of this type on the script's block, or null.</summary>
public sealed class GetComponent<T> : NodeBase where T : Component
{
    [Context] public GraphContext? context;
    [Output] public T? component;

    public override void Run() => component = Require(context).HostObject.GetComponent<T>();
}
