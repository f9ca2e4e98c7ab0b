using System.Buffers;

namespace Rollendra.Engine.Scene;

/// <summary>A thing in a scene: a place in the hierarchy with components that make it what it is.</summary>
public sealed class SceneObject : EngineObject
{
    private readonly List<Component> components = [];
    private string tag = "";
    private bool active = true;

    public SceneObject(string name = "", Transform? parent = null) : this(name, new Transform(), parent, SceneManager.Target)
    {
    }

    internal SceneObject(string name, Transform transform, Transform? parent, LoadedScene scene)
    {
        Name = name;
        Transform = transform;
        Scene = scene;
        components.Add(transform);
        transform.Attach(this);
        ActiveInHierarchy = true;
        if (parent != null) transform.SetParent(parent, false);
        else scene.AddRoot(this);
    }

    /// <summary>An object whose place is a rectangle of the interface.</summary>
    public static SceneObject WithRect(string name, Transform? parent = null) =>
        new(name, new Ui.RectTransform(), parent, SceneManager.Target);

    public Transform Transform { get; }

    public int Layer { get; set; }

    /// <summary>The scene with which this object is destroyed.</summary>
    public LoadedScene Scene { get; internal set; }

    public string Tag
    {
        get => tag;
        set
        {
            if (tag == value) return;
            TagIndex.Remove(tag, this);
            tag = value;
            TagIndex.Add(tag, this);
        }
    }

    /// <summary>Whether the object itself is active. This only has an effect while all its parents are active too.</summary>
    public bool Active
    {
        get => active;
        set
        {
            if (active == value || !IsAlive) return;
            active = value;
            RefreshActive();
        }
    }

    public bool ActiveInHierarchy { get; private set; }

    /// <summary>Keeps the object and all below it when the scene is replaced. Only for objects without a parent.</summary>
    public void SurviveSceneChanges() => SceneManager.Keep(this);

    public IReadOnlyList<Component> Components => components;

    public T AddComponent<T>() where T : Component, new() => (T)Add(new T());

    public Component AddComponent(Type type) => Add((Component)Activator.CreateInstance(type, nonPublic: true)!);

    private Component Add(Component component)
    {
        if (!IsAlive) throw new InvalidOperationException($"[{Name}] was destroyed and takes no more components.");
        components.Add(component);
        component.Attach(this);
        Waking.WakeOrHoldBack(component);
        return component;
    }

    /// <summary>The first component of a class or interface, or null.</summary>
    public T? GetComponent<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found && component.IsAlive) return found;
        return null;
    }

    public Component? GetComponent(Type type)
    {
        foreach (var component in components)
            if (component.IsAlive && type.IsInstanceOfType(component)) return component;
        return null;
    }

    public List<T> GetComponents<T>() where T : class => [.. components.OfType<T>()];

    /// <summary>On this object or the first one below it, depth first.</summary>
    public T? GetComponentInChildren<T>(bool includeInactive = false) where T : class
    {
        if (!includeInactive && !ActiveInHierarchy) return null;
        if (GetComponent<T>() is { } component) return component;
        for (var i = 0; i < Transform.ChildCount; i++)
            if (Transform.GetChild(i).SceneObject.GetComponentInChildren<T>(includeInactive) is { } found) return found;
        return null;
    }

    /// <summary>On this object and all below it, depth first.</summary>
    public List<T> GetComponentsInChildren<T>(bool includeInactive = false) where T : class
    {
        var found = new List<T>();
        Collect(found, includeInactive);
        return found;
    }

    /// <summary>Adds the components of this object and all below it.</summary>
    private void Collect<T>(List<T> found, bool includeInactive) where T : class
    {
        if (!includeInactive && !ActiveInHierarchy) return;
        foreach (var component in components)
            if (component is T match) found.Add(match);
        for (var i = 0; i < Transform.ChildCount; i++)
            Transform.GetChild(i).SceneObject.Collect(found, includeInactive);
    }

    /// <summary>On this object or the nearest one above it.</summary>
    public T? GetComponentInParent<T>() where T : class
    {
        for (var current = Transform; current is not null; current = current.Parent)
            if (current.SceneObject.GetComponent<T>() is { } found) return found;
        return null;
    }

    internal void Detach(Component component) => components.Remove(component);

    /// <summary>Brings the object and all below it up to date after it, or a parent, was switched on or off.</summary>
    internal void RefreshActive()
    {
        var isActive = active && (Transform.Parent is not { } parent || parent.SceneObject.ActiveInHierarchy);
        if (isActive == ActiveInHierarchy) return;

        ActiveInHierarchy = isActive;
        if (isActive) Waking.WakeComponents(this);
        else StopComponents();
        Transform.ActiveChanged();

        // A callback may have changed the object's state back already. Its children then know of it.
        for (var i = 0; i < Transform.ChildCount && ActiveInHierarchy == isActive; i++)
            Transform.GetChild(i).SceneObject.RefreshActive();
    }

    /// <summary>Works on a copy of the list, because a component may add or remove others when it is disabled.</summary>
    private void StopComponents()
    {
        var count = components.Count;
        var copy = ArrayPool<Component>.Shared.Rent(count);
        components.CopyTo(copy);
        for (var i = 0; i < count; i++) copy[i].RefreshRunning();
        ArrayPool<Component>.Shared.Return(copy, clearArray: true);
    }

    /// <summary>Destroys the object's children first, then its components, and its transform last.</summary>
    protected internal override void Remove()
    {
        if (ActiveInHierarchy)
        {
            active = false;
            RefreshActive();
        }

        Transform.DestroyChildren();

        // All but the transform, which is the first component. Callbacks may remove further components meanwhile.
        for (var i = components.Count - 1; i > 0; i--)
            if (i < components.Count) DestroyNow(components[i]);
        Transform.Leave();
        TagIndex.Remove(tag, this);
        base.Remove();
        Transform.Remove();
    }
}
