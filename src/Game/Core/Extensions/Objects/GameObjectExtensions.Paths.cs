namespace Rollendra.Game.Core;

public static partial class GameObjectExtensions
{
    /// <summary>Resolves a path of names, separated by "/". Returns the last object, or null if the path can't be resolved.</summary>
    /// <param name="operate">
    /// Called for each name with the current object and the result of `get`, which may be null. Returns the object to continue with, or
    /// null to stop.
    /// </param>
    public static SceneObject? OperateOnRelativeAtPath(
        this SceneObject inside, string relativePath, Func<string, SceneObject, SceneObject?, SceneObject?> operate,
        Func<string, SceneObject, SceneObject?> get)
    {
        var current = inside.CheckReference() ?? throw new ArgumentNullException(nameof(inside));
        foreach (var operatingName in relativePath.Split('/'))
        {
            var found = get(operatingName, current);
            var next = operate(operatingName, current, found).CheckReference();
            if (next is null) return null;
            current = next;
        }

        // `operate` may also return the current object. If that's still the first one, nothing was found.
        return current == inside ? null : current;
    }

    /// <param name="relative">Kind of the object for the error message, such as "child".</param>
    public static SceneObject? GetRelativeAtPath(
        this SceneObject from, string relative, string relativePath, bool throwIfNotFound, Func<string, SceneObject, SceneObject?> get)
    {
        return from.OperateOnRelativeAtPath(relativePath, (_, _, found) => Check(found), get);

        SceneObject? Check(SceneObject? found)
        {
            if (found is null && throwIfNotFound)
                throw new InvalidOperationException($"{relative} wasn't found at path `{relativePath}`");
            return found;
        }
    }

    public static SceneObject GetOrAddRelativeAtPath(
        this SceneObject from, string relativePath, Func<string, SceneObject, SceneObject?> get,
        Func<string, SceneObject, SceneObject> add) =>
        from.OperateOnRelativeAtPath(relativePath, (name, previous, found) => found ?? add(name, previous), get)!;

    public static SceneObject? GetChildAtPath(this SceneObject inside, string childPath, bool throwIfNotFound = true) =>
        inside.GetRelativeAtPath("child", childPath, throwIfNotFound, (name, parent) => parent.GetChild(name));

    /// <summary>Finds an ancestor by a path of ancestor names, starting with the nearest one. The path may skip ancestors.</summary>
    public static SceneObject? GetParentAtPath(this SceneObject from, string parentPath, bool throwIfNotFound = true) =>
        from.GetRelativeAtPath("parent", parentPath, throwIfNotFound, (name, child) => child.GetParent(name));

    public static SceneObject GetOrAddChildAtPath(this SceneObject inside, string childPath) =>
        inside.GetOrAddRelativeAtPath(childPath, (name, parent) => parent.GetChild(name), (name, parent) => parent.AddChild(name));

    public static SceneObject GetOrAddParentAtPath(this SceneObject from, string parentPath) =>
        from.GetOrAddRelativeAtPath(parentPath, (name, child) => child.GetParent(name), (name, child) => child.AddParent(name));
}
