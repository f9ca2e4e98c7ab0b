using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>
/// The block that carries this script. Link it to any input that wants one of its parts, such as its transform or renderer.
/// </summary>
public sealed class CurrentObject : NodeBase
{
    [Context] public GraphContext? graphContext;
    [Output] public SceneObject? gameObject;

    public override void Run() => gameObject = Require(graphContext).HostObject;
}

/// <summary>
/// Gives an object a parent, so that it moves along with that; without a parent, it's independent. The object stays at its place in the
/// world, unless World Position Stays is off.
/// </summary>
public sealed class SetParent : NodeBase
{
    [Input] public Transform? transform;
    [Input] public Transform? parent;
    [Input] public bool worldPositionStays = true;

    public override void Run()
    {
        var child = Require(transform);
        if (ReferenceEquals(child.Parent, parent)) return;

        var steps = ScriptedObjects.SetParent(child, parent, worldPositionStays);
        SpendSteps(steps);
    }
}

/// <summary>
/// Copies an object with all below it. The copy has no parent and runs no script. A level holds only so many objects, so don't copy in
/// every frame.
/// </summary>
public sealed class Clone : NodeBase
{
    [Input] public SceneObject? toClone;
    [Output] public SceneObject? instance;

    public override void Run() => instance = ScriptedObjects.Copy(Require(toClone), Require(Runtime));
}

/// <summary>
/// Makes a white light that shines as far as Range, at the world's origin. Link the result to a transform input to place it.
/// </summary>
public sealed class CreateLight : NodeBase
{
    [Input] public LightType type;
    [Input] public float range;
    [Output] public Light? result;

    public override void Run() => result = ScriptedObjects.MakeLight(type, range, Require(Runtime));
}

/// <summary>
/// Adds a component, such as an audio source, to this script's block, and another one each time it runs. Put it on the path of a start
/// trigger to get just one.
/// </summary>
public sealed class AddComponent<T> : NodeBase where T : Component
{
    [Context] public GraphContext? context;
    [Output] public T? component;

    public override void Run() => component = (T)ScriptedObjects.AddComponent(Require(context).HostObject, typeof(T), Require(Runtime));
}

/// <summary>The first component of this type on the script's block; empty if there is none.</summary>
public sealed class GetComponent<T> : NodeBase where T : Component
{
    [Context] public GraphContext? context;
    [Output] public T? component;

    public override void Run() => component = Require(context).HostObject.GetComponent<T>();
}
