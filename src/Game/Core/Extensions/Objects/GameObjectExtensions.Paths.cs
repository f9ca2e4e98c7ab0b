namespace Rollendra.Game.Core;

public static partial class GameObjectExtensions
{
    /// <summary>Follows a path of names with "/" between them. Returns null if the path breaks off or leads back to its start.</summary>
    /// <param name="operate">Gets each name, the object reached so far and the next one, if found. Returns where to go on.</param>
    public static SceneObject? OperateOnRelativeAtPath(
        this SceneObject inside, string relativePath, Func<string, SceneObject, SceneObject?, SceneObject?> operate,
        Func<string, SceneObject, SceneObject?> get)
    {
        var reached = inside.CheckReference() ?? throw new ArgumentNullException(nameof(inside));
        foreach (var operatingName in relativePath.Split('/'))
        {
            var found = get(operatingName, reached);
            var next = operate(operatingName, reached, found).CheckReference();
            if (next is null) return null;
            reached = next;
        }

        return reached == inside ? null : reached;
    }

    /// <param name="relative">What the error message calls the missing object, such as "child".</param>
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

    /// <summary>Follows a path of ancestors' names. There may be other ancestors between two of them.</summary>
    public static SceneObject? GetParentAtPath(this SceneObject from, string parentPath, bool throwIfNotFound = true) =>
        from.GetRelativeAtPath("parent", parentPath, throwIfNotFound, (name, child) => child.GetParent(name));

    public static SceneObject GetOrAddChildAtPath(this SceneObject inside, string childPath) =>
        inside.GetOrAddRelativeAtPath(childPath, (name, parent) => parent.GetChild(name), (name, parent) => parent.AddChild(name));

    public static SceneObject GetOrAddParentAtPath(this SceneObject from, string parentPath) =>
        from.GetOrAddRelativeAtPath(parentPath, (name, child) => child.GetParent(name), (name, child) => child.AddParent(name));
}
