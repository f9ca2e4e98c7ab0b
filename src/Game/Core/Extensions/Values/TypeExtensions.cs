namespace Rollendra.Game.Core;

/// <summary>Type names for people.</summary>
public static class TypeExtensions
{
    public static readonly Dictionary<Type, string> TypeAliases = new()
    {
        [typeof(byte)] = "byte",
        [typeof(sbyte)] = "sbyte",
        [typeof(short)] = "short",
        [typeof(ushort)] = "ushort",
        [typeof(int)] = "int",
        [typeof(uint)] = "uint",
        [typeof(long)] = "long",
        [typeof(ulong)] = "ulong",
        [typeof(float)] = "float",
        [typeof(double)] = "double",
        [typeof(decimal)] = "decimal",
        [typeof(object)] = "object",
        [typeof(bool)] = "bool",
        [typeof(char)] = "char",
        [typeof(string)] = "string",
        [typeof(void)] = "void",
    };

    /// <summary>Types that display names call by their C# keyword, also as the element type of an array.</summary>
    private static readonly Type[] everydayTypes = [typeof(float), typeof(int), typeof(string), typeof(bool)];

    /// <summary>Types that have another name in scripts. "Ease" alone would be the name of a node.</summary>
    private static readonly Dictionary<Type, string> namesInScripts = new()
    {
        [typeof(SceneObject)] = "Game Object",
        [typeof(Ease)] = "Ease Type",
    };

    private static readonly Func<Type, string> niceNames = DelegateExtensions.Memoize<Type, string>(MakeNiceName);

    /// <summary>"List", not "List`1".</summary>
    public static string GetNameWithoutGenericArity(this Type type) => type.Name.Split('`')[0];

    public static string SimpleName(this Type type) => type.GetNameWithoutGenericArity().SplitPascalCase();

    /// <summary>"Int" for int, "Level Block" for LevelBlock.</summary>
    public static string GetSimpleAliasName(this Type type)
    {
        if (namesInScripts.TryGetValue(type, out var nameInScripts)) return nameInScripts;
        var name = TypeAliases.GetValueOrDefault(type) ?? type.GetNameWithoutGenericArity();
        return name.SplitPascalCase();
    }

    /// <summary>As it is written in code: "int[]", "bool?", "List&lt;string&gt;".</summary>
    public static string GetNiceName(this Type type) => niceNames(type);

    /// <summary>The display name of a type that isn't generic.</summary>
    public static string TypeNameGauntlet(this Type type)
    {
        if (type.Name == "Object") return "object";
        var element = type.IsSZArray ? type.GetElementType()! : type;
        if (!everydayTypes.Contains(element)) return type.Name;
        return TypeAliases[element] + (type.IsSZArray ? "[]" : "");
    }

    private static string MakeNiceName(Type type)
    {
        if (type.IsArray) return type.GetElementType()!.GetNiceName() + (type.GetArrayRank() == 1 ? "[]" : "[,]");
        if (Nullable.GetUnderlyingType(type) is { } value) return value.GetNiceName() + "?";
        if (!type.IsGenericType) return type.TypeNameGauntlet();
        return $"{type.GetNameWithoutGenericArity()}<{type.GetGenericArguments().JoinString(", ", GetNiceName)}>";
    }
}
