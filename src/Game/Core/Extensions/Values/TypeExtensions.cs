namespace Rollendra.Game.Core;

/// <summary>Provides readable type names, in the style of C# code or of the script editor.</summary>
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

    /// <summary>Types for which <see cref="TypeNameGauntlet"/> returns the C# keyword instead of the .NET name.</summary>
    private static readonly Type[] keywordTypes = [typeof(float), typeof(int), typeof(string), typeof(bool)];

    /// <summary>Types with a special name in the script editor. The name "Ease" is already taken by a script node.</summary>
    private static readonly Dictionary<Type, string> scriptNames = new()
    {
        [typeof(SceneObject)] = "Game Object",
        [typeof(Ease)] = "Ease Type",
    };

    private static readonly Func<Type, string> niceNames = DelegateExtensions.Memoize<Type, string>(MakeNiceName);

    /// <summary>Returns "List" instead of "List`1".</summary>
    public static string GetNameWithoutGenericArity(this Type type) => type.Name.Split('`')[0];

    public static string SimpleName(this Type type) => type.GetNameWithoutGenericArity().SplitPascalCase();

    /// <summary>Returns the name for the script editor, such as "Int" for int and "Level Block" for LevelBlock.</summary>
    public static string GetSimpleAliasName(this Type type)
    {
        if (scriptNames.TryGetValue(type, out var scriptName)) return scriptName;
        var name = TypeAliases.GetValueOrDefault(type) ?? type.GetNameWithoutGenericArity();
        return name.SplitPascalCase();
    }

    /// <summary>Returns the name as in C# code, such as "int[]", "bool?" or "List&lt;string&gt;".</summary>
    public static string GetNiceName(this Type type) => niceNames(type);

    /// <summary>Returns the name of a type that isn't generic, such as "int[]" or "LevelBlock".</summary>
    public static string TypeNameGauntlet(this Type type)
    {
        if (type.Name == "Object") return "object";
        var element = type.IsSZArray ? type.GetElementType()! : type;
        if (!keywordTypes.Contains(element)) return type.Name;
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
