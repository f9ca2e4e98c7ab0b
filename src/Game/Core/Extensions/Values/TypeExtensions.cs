namespace Rollendra.Game.Core;

/// <summary>Type names for people.</summary>
public static class TypeExtensions
{
    private static readonly Dictionary<Type, string> aliases = new()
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

    /// <summary>"List", not "List`1".</summary>
    public static string GetNameWithoutGenericArity(this Type type) => type.Name.Split('`')[0];

    /// <summary>"Int" for int, "Level Block" for LevelBlock.</summary>
    public static string GetSimpleAliasName(this Type type) =>
        (aliases.GetValueOrDefault(type) ?? type.GetNameWithoutGenericArity()).SplitPascalCase();
}
