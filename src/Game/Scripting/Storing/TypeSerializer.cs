/*
 * Translates between .NET types and the short text keys stored in scripts, using one fixed table
 * that both directions share. Serialize looks up the key of a type and recurses into its type
 * arguments, while Deserialize strips the prefix and whitespace, then parses the key recursively
 * and closes generics through Construct. A type that isn't in the table can be neither written nor
 * read, so a file can't name arbitrary classes. Serializer calls it for nodes and convertors, and
 * OldTypeNames uses the same table and Construct for ids without the prefix.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Scripting.Nodes;

namespace Rollendra.Game.Scripting;

/// <summary>Converts types to the keys that script files contain, and back: node classes, convertors and the types of values.</summary>
public static class TypeSerializer
{
    /// <summary>
    /// Serializer checks for this prefix to choose between Deserialize and OldTypeNames, so
    /// changing it would send the ids in saved scripts to the wrong parser.
    /// </summary>
    public const string Prefix = "t:";

    /// <summary>Limits the recursion for nested type arguments. Real types have much shorter keys.</summary>
    private const int MaxTextLength = 200;

    /// <summary>
    /// Keys are written to script files, so renaming one breaks the scripts that contain it. Both
    /// keys and types must be unique, otherwise building the dictionaries below throws when the
    /// class is first used. The array must stay above them, because static initializers run in
    /// textual order. Entry order matters too: OldTypeNames takes the first type with a matching
    /// class name, so "Ease" finds the node before the enum.
    /// </summary>
    private static readonly (string Key, Type Type)[] table =
    [
        ("attribute", typeof(GetAttribute<>)),
        ("addComponent", typeof(AddComponent<>)),
        ("getComponent", typeof(GetComponent<>)),
        ("property", typeof(Property<>)),
        ("dictionary", typeof(Dictionary<,>)),
        ("list", typeof(List<>)),
        ("while", typeof(While)),
        ("if", typeof(If)),
        ("for", typeof(For)),
        ("greaterthan", typeof(GreaterThan)),
        ("greaterthanorequal", typeof(GreaterThanOrEqual)),
        ("lessthan", typeof(LessThan)),
        ("lessthanorequal", typeof(LessThanOrEqual)),
        ("equals", typeof(Nodes.Equals)),
        ("start", typeof(StartTrigger)),
        ("update", typeof(FrameTrigger)),
        ("ontriggerenter", typeof(ContactEnterTrigger)),
        ("ontriggerexit", typeof(ContactExitTrigger)),
        ("closestentity", typeof(ClosestEntity)),
        ("colorlerp", typeof(ColorLerp)),
        ("createcolor", typeof(CreateColor)),
        ("transformdistance", typeof(TransformDistance)),
        ("getmaterial", typeof(GetMaterial)),
        ("getsharedmaterial", typeof(GetSharedMaterial)),
        ("setmaterialoffset", typeof(SetMaterialOffset)),
        ("huetocolor", typeof(HueToColor)),
        ("inverselerp", typeof(InverseLerp)),
        ("lerp", typeof(Lerp)),
        ("clamp01", typeof(Clamp01)),
        ("oneminus", typeof(OneMinus)),
        ("negate", typeof(Negate)),
        ("loadaudioclip", typeof(LoadAudioClip)),
        ("currentgameobject", typeof(CurrentObject)),
        ("setvolume", typeof(SetVolume)),
        ("setclip", typeof(SetClip)),
        ("setloop", typeof(SetLoop)),
        ("setmute", typeof(SetMute)),
        ("setpitch", typeof(SetPitch)),
        ("playaudio", typeof(PlayAudio)),
        ("changetheme", typeof(ChangeTheme)),
        ("player", typeof(Nodes.Player)),
        ("random", typeof(Nodes.Random)),
        ("time", typeof(Time)),
        ("add", typeof(Add)),
        ("atan2", typeof(Atan2)),
        ("cos", typeof(Cos)),
        ("divide", typeof(Divide)),
        ("multiply", typeof(Multiply)),
        ("sin", typeof(Sin)),
        ("substract", typeof(Substract)),
        ("tan", typeof(Tan)),
        ("print", typeof(Print)),
        ("setmaterialcolor", typeof(SetMaterialColor)),
        ("setmaterialcolorproperty", typeof(SetMaterialColorProperty)),
        ("getmaterialcolor", typeof(GetMaterialColor)),
        ("addvector3", typeof(AddVector3)),
        ("dotvector3", typeof(DotVector3)),
        ("multiplyvector3", typeof(MultiplyVector3)),
        ("newvector3", typeof(NewVector3)),
        ("newvector2", typeof(NewVector2)),
        ("substractvector3", typeof(SubstractVector3)),
        ("clone", typeof(Clone)),
        ("distanceindirection", typeof(DistanceInDirection)),
        ("setfogcolor", typeof(SetFogColor)),
        ("getforward", typeof(GetForward)),
        ("setcamerabackgroundcolor", typeof(SetCameraBackgroundColor)),
        ("vector3properties", typeof(Vector3Properties)),
        ("ease", typeof(Nodes.Ease)),
        ("easetype", typeof(Engine.Maths.Ease)),
        ("vector3lerp", typeof(Vector3Lerp)),
        ("movetowards", typeof(MoveTowards)),
        ("vector3distance", typeof(Vector3Distance)),
        ("vector2distance", typeof(Vector2Distance)),
        ("toxz", typeof(ToXZ)),
        ("fromxz", typeof(FromXZ)),
        ("collider", typeof(Collider)),
        ("int", typeof(int)),
        ("bool", typeof(bool)),
        ("transform", typeof(Transform)),
        ("gameobject", typeof(SceneObject)),
        ("color", typeof(Color)),
        ("float", typeof(float)),
        ("vector2", typeof(Vector2)),
        ("vector3", typeof(Vector3)),
        ("renderer", typeof(Renderer)),
        ("audiosource", typeof(AudioSource)),
        ("audioclip", typeof(AudioClip)),
        ("material", typeof(Material)),
        ("playerslot", typeof(PlayerSlot)),
        ("object", typeof(object)),
        ("string", typeof(string)),
        ("createlight", typeof(CreateLight)),
        ("lighttype", typeof(LightType)),
        ("setparent", typeof(SetParent)),
        ("position", typeof(GetWorldPosition)),
        ("setposition", typeof(SetWorldPosition)),
        ("getlocalposition", typeof(GetLocalPosition)),
        ("setlocalposition", typeof(SetLocalPosition)),
        ("setworldrotation", typeof(SetWorldRotation)),
        ("setlocalscale", typeof(SetLocalScale)),
        ("setlocalrotation", typeof(SetLocalRotation)),
        ("setlocalrotationx", typeof(SetLocalRotationX)),
        ("setlocalrotationy", typeof(SetLocalRotationY)),
        ("setlocalrotationz", typeof(SetLocalRotationZ)),
        ("component_component", typeof(ComponentToComponentConvertor)),
        ("component_gameobject", typeof(ComponentToObjectConvertor)),
        ("gameobject_component", typeof(ObjectToComponentConvertor)),
        ("float_int", typeof(FloatToIntConvertor)),
        ("int_float", typeof(IntToFloatConvertor)),
    ];

    /// <summary>The key of each type.</summary>
    public static IReadOnlyDictionary<Type, string> SupportedTypes { get; } = table.ToDictionary(entry => entry.Type, entry => entry.Key);

    /// <summary>The type of each key.</summary>
    public static IReadOnlyDictionary<string, Type> SupportedTypes2 { get; } = table.ToDictionary(entry => entry.Key, entry => entry.Type);

    /// <summary>
    /// Yields the types in table order, with generic ones as open definitions such as List&lt;&gt;.
    /// </summary>
    public static IEnumerable<Type> Types => table.Select(entry => entry.Type);

    /// <summary>Generic classes are included without their type argument.</summary>
    public static IEnumerable<Type> NodeClasses => Types.Where(typeof(INode).IsAssignableFrom);

    /// <summary>
    /// For example, List&lt;float&gt; becomes "t:list[float]", and the open List&lt;&gt; becomes
    /// "t:list".
    /// </summary>
    public static string Serialize(Type type) => Prefix + SerializeInner(type);

    /// <summary>
    /// Can return an open generic type, for example List&lt;&gt; for "t:list", so callers that
    /// create instances must check for that as Serializer does.
    /// </summary>
    public static Type Deserialize(string text)
    {
        if (!text.StartsWith(Prefix, StringComparison.Ordinal))
            throw new ArgumentException("Incorrect format, string has to start with t:");
        // Whitespace is removed before the length is checked, so "t:list[ int ]" is read like
        // "t:list[int]" and spaces don't count towards the limit.
        var inner = string.Concat(text[Prefix.Length..].Where(letter => !char.IsWhiteSpace(letter)));
        // The message contains only the first 200 characters of a text that is too long.
        return inner.Length <= MaxTextLength ? DeserializeInner(inner) : throw Unsupported(inner[..MaxTextLength]);
    }

    /// <summary>
    /// The lookup is case-sensitive and returns null for an unknown key, which leaves the error
    /// message to the caller.
    /// </summary>
    internal static Type? FindByKey(string key) => SupportedTypes2.GetValueOrDefault(key);

    /// <summary>Creates a generic type. Throws if a node class or convertor is used as type argument.</summary>
    internal static Type Construct(Type generic, Type[] arguments)
    {
        foreach (var argument in arguments)
            if (argument.IsAssignableTo(typeof(INode)) || argument.IsAssignableTo(typeof(IConvertor))) throw Unsupported(argument.Name);

        // Reached for a text such as "int[float]", which gives the message "Type [int[]] not
        // supported." The indexer finds a key because the type itself came from the table.
        if (!generic.IsGenericTypeDefinition) throw Unsupported($"{SupportedTypes[generic]}[]");
        // Throws an ArgumentException if the number of arguments is wrong, as in
        // "dictionary[int]", or if an argument violates a constraint of the generic type.
        return generic.MakeGenericType(arguments);
    }

    private static string SerializeInner(Type type)
    {
        // Plain types and open generic definitions have their own table entry. Only closed
        // generics such as List<int> continue below.
        if (!type.IsConstructedGenericType) return SupportedTypes.GetValueOrDefault(type) ?? throw Unsupported(type.FullName);
        var generic = type.GetGenericTypeDefinition();
        var key = SupportedTypes.GetValueOrDefault(generic)
            ?? throw new ArgumentException($"Empty generic type [{generic.FullName}] not supported.");
        // Each argument is serialized without the prefix, so Dictionary<string, List<int>> becomes
        // "dictionary[string,list[int]]".
        return $"{key}[{string.Join(',', type.GenericTypeArguments.Select(SerializeInner))}]";
    }

    /// <summary>Parses a key such as "list[int]". Splits at every comma, so "list[dictionary[int,int]]" isn't supported.</summary>
    private static Type DeserializeInner(string text)
    {
        var open = text.IndexOf('[');
        // The last bracket closes the first one when types are nested: in "list[list[int]]" the
        // positions are 4 and 14, which leaves "list[int]" as the argument.
        var close = text.LastIndexOf(']');
        var key = open < 0 ? text : text[..open];
        var type = FindByKey(key) ?? throw Unsupported(key);
        // Without a closing bracket after the opening one, the rest is ignored and only the key
        // counts, so "list[int" gives the open List<>.
        var hasArguments = open >= 0 && close > open;
        if (!hasArguments) return type;

        // In "dictionary[int,int]" this gives "int" and "int". A nested "dictionary[int,int]" is
        // cut into "dictionary[int" and "int]", and the second piece throws because it matches no
        // key.
        var arguments = text[(open + 1)..close].Split(',');
        return Construct(type, Array.ConvertAll(arguments, DeserializeInner));
    }

    /// <summary>
    /// Returns the exception instead of throwing it, so that it fits into throw expressions after
    /// ?? and in conditionals.
    /// </summary>
    private static ArgumentException Unsupported(string? name) => new($"Type [{name}] not supported.");
}
