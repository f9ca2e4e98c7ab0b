using System.Buffers;

namespace Rollendra.Engine.Scene;

/// <summary>An object in a scene. It has a place in the hierarchy, and components that define its behaviour.</summary>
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

    /// <summary>Creates an interface element, which has a <see cref="Ui.RectTransform"/>.</summary>
    public static SceneObject WithRect(string name, Transform? parent = null) =>
        new(name, new Ui.RectTransform(), parent, SceneManager.Target);

    public Transform Transform { get; }

    public int Layer { get; set; }

    /// <summary>The scene that the object belongs to. The object is destroyed together with it.</summary>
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

    /// <summary>
    /// Activates or deactivates the object with all its children. An active object has no effect while one of its parents is inactive.
    /// </summary>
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

    /// <summary>Keeps the object when other scenes are loaded. It must not have a parent.</summary>
    public void SurviveSceneChanges() => SceneManager.Keep(this);

    public IReadOnlyList<Component> Components => components;

    public T AddComponent<T>() where T : Component, new() => (T)Add(new T());

    public Component AddComponent(Type type) => Add((Component)Activator.CreateInstance(type, nonPublic: true)!);

    private Component Add(Component component)
    {
        if (!IsAlive) throw new InvalidOperationException($"[{Name}] was destroyed and takes no more components.");
        components.Add(component);
        component.Attach(this);
        Waking.WakeOrDefer(component);
        return component;
    }

    /// <summary>Returns the first component of a class or interface, or null.</summary>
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

    /// <summary>Searches this object and then its children, depth first.</summary>
    public T? GetComponentInChildren<T>(bool includeInactive = false) where T : class
    {
        if (!includeInactive && !ActiveInHierarchy) return null;
        if (GetComponent<T>() is { } component) return component;
        for (var i = 0; i < Transform.ChildCount; i++)
            if (Transform.GetChild(i).SceneObject.GetComponentInChildren<T>(includeInactive) is { } found) return found;
        return null;
    }

    /// <summary>Returns the components of this object and all its children, depth first.</summary>
    public List<T> GetComponentsInChildren<T>(bool includeInactive = false) where T : class
    {
        var found = new List<T>();
        Collect(found, includeInactive);
        return found;
    }

    private void Collect<T>(List<T> found, bool includeInactive) where T : class
    {
        if (!includeInactive && !ActiveInHierarchy) return;
        foreach (var component in components)
            if (component is T match) found.Add(match);
        for (var i = 0; i < Transform.ChildCount; i++)
            Transform.GetChild(i).SceneObject.Collect(found, includeInactive);
    }

    /// <summary>Searches this object and then its parents.</summary>
    public T? GetComponentInParent<T>() where T : class
    {
        for (var current = Transform; current is not null; current = current.Parent)
            if (current.SceneObject.GetComponent<T>() is { } found) return found;
        return null;
    }

    internal void Detach(Component component) => components.Remove(component);

    /// <summary>Updates <see cref="ActiveInHierarchy"/> and the components, for this object and all its children.</summary>
    internal void RefreshActive()
    {
        var isActive = active && (Transform.Parent is not { } parent || parent.SceneObject.ActiveInHierarchy);
        if (isActive == ActiveInHierarchy) return;

        ActiveInHierarchy = isActive;
        if (isActive) Waking.WakeComponents(this);
        else StopComponents();
        Transform.ActiveChanged();

        // Stop if a callback has changed the object's state again. That has already updated all children.
        for (var i = 0; i < Transform.ChildCount && ActiveInHierarchy == isActive; i++)
            Transform.GetChild(i).SceneObject.RefreshActive();
    }

    /// <summary>Disables the components. Uses a copy of the list, because their callbacks may add or remove components.</summary>
    private void StopComponents()
    {
        var count = components.Count;
        var copy = ArrayPool<Component>.Shared.Rent(count);
        components.CopyTo(copy);
        for (var i = 0; i < count; i++) copy[i].RefreshRunning();
        ArrayPool<Component>.Shared.Return(copy, clearArray: true);
    }

    /// <summary>Destroys the children first, then the components, and finally the transform.</summary>
    protected internal override void Remove()
    {
        if (ActiveInHierarchy)
        {
            active = false;
            RefreshActive();
        }

        Transform.DestroyChildren();

        // The first component is the transform, which is destroyed at the end. Callbacks may remove several components at once.
        for (var i = components.Count - 1; i > 0; i--)
            if (i < components.Count) DestroyNow(components[i]);
        Transform.Leave();
        TagIndex.Remove(tag, this);
        base.Remove();
        Transform.Remove();
    }
}
