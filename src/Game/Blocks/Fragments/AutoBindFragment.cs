namespace Rollendra.Game.Blocks;

/// <summary>Offers what plain components mark for level authors: properties as attributes, methods as trigger inputs and buttons.</summary>
public class AutoBindFragment : BlockFragment
{
    /// <summary>The fragment's name, and so part of every stored level.</summary>
    public string id = "";

    /// <summary>Bound when the fragment wakes.</summary>
    public Component[] components = [];

    private readonly List<IBlockAttribute> attributes = [];
    private readonly List<BlockAction> actions = [];

    public override string Name => id;
    public override IEnumerable<IBlockAttribute> Attributes => attributes;
    public override IEnumerable<BlockAction> Actions => actions;

    protected override void Awake()
    {
        foreach (var component in components) Sync(component);
    }

    public void Sync(Component component)
    {
        var members = BoundMembers.Of(component.GetType());
        foreach (var (method, name) in members.Triggers)
        {
            var run = method.CreateDelegate<Action>(component);
            var input = trigger(_ => run(), name);
            sync(input);
            attributes.Add(input);
        }

        foreach (var (property, mark, _) in members.Properties)
            attributes.Add(CreateAttributeFromProperty(mark.Name ?? property.Name, property, component, mark.Modifier, mark.GetParams()));
        foreach (var method in members.Actions) actions.Add(new BlockAction(method.Name, method.CreateDelegate<Action>(component)));
    }

    /// <summary>Adds a component to a block on demand, with a fragment that binds it.</summary>
    public static Func<SceneObject, Component> FromDynamic<T>(string id) where T : Component, new() => block =>
    {
        var component = block.AddComponent<T>();
        var fragment = block.AddComponent<AutoBindFragment>();
        fragment.id = id;
        fragment.Sync(component);
        return component;
    };
}
