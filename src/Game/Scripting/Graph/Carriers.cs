using System.Linq.Expressions;
using static System.Linq.Expressions.Expression;

namespace Rollendra.Game.Scripting;

/// <summary>Compiles a copying function for each pair of linked sockets, because reflection would box every number.</summary>
internal static class Carriers
{
    private static readonly Dictionary<(NodeField From, NodeField To, Type? Convertor), Action<INode, INode>> known = [];

    public static Action<INode, INode> For(PropertyConnection link)
    {
        var key = (link.FromField, link.ToField, link.Convertor?.GetType());
        if (!known.TryGetValue(key, out var carry)) known[key] = carry = Compile(link.FromField, link.ToField, link.Convertor);
        return carry;
    }

    private static Action<INode, INode> Compile(NodeField from, NodeField to, IConvertor? convertor)
    {
        var source = Parameter(typeof(INode));
        var target = Parameter(typeof(INode));
        var value = Socket(source, from);
        if (convertor is not null) value = Converted(value, convertor, to.Type);

        // Cast to object first, so that a value of the wrong type throws when it's copied, instead of being converted silently.
        if (value.Type != to.Type) value = Convert(Convert(value, typeof(object)), to.Type);
        return Lambda<Action<INode, INode>>(Assign(Socket(target, to), value), source, target).Compile();
    }

    private static Expression Socket(Expression node, NodeField field) => Field(Convert(node, field.Member.DeclaringType!), field.Member);

    private static MethodCallExpression Converted(Expression value, IConvertor convertor, Type toType)
    {
        var taken = convertor.FromType.IsAssignableFrom(value.Type) ? convertor.FromType : typeof(object);
        var convert = convertor.GetType().GetMethod(nameof(IConvertor.Convert), [taken, typeof(Type)])!;
        return Call(Constant(convertor), convert, Convert(value, taken), Constant(toType, typeof(Type)));
    }
}
